import type { Invoice } from '@morvela/contract/invoices';
import { expect, test } from 'vitest';
import { mapToFinanceInvoice } from './financeInvoice.ts';

const SENT = {
  id: 'i1',
  invoiceNumber: 'INV-7',
  clientId: 'c1',
  clientName: 'Mehta Textiles',
  items: [{ description: 'GST return', quantity: 1, unitPrice: 2500 }],
  notes: 'Thank you',
  status: 'SENT',
  createdAt: '2026-04-05T06:00:00Z',
  dueDate: '2026-05-05T00:00:00Z',
} as Invoice;

test.each<[string, Partial<Record<keyof Invoice, unknown>>, object]>([
  ['a sent one', {}, { client: 'Mehta Textiles', clientAv: 'MT', service: 'GST return', date: '5 Apr 2026' }],
  ['without lines', { items: [] }, { service: 'Thank you' }],
  ['without lines and notes', { items: [], notes: null }, { service: '—' }],
  ['without a name', { clientName: '' }, { client: 'Client', clientAv: 'CL' }],
  ['without a due day', { dueDate: null }, { due: '—', status: 'sent' }],
  ['paid', { status: 'PAID', paidAt: '2026-04-20T06:00:00Z' }, { paidAt: '20 Apr 2026', status: 'paid' }],
  ['of a status that is not known here', { status: 'WRITTEN_OFF' }, { status: 'draft', source: 'firm' }],
])('an invoice %s', (_case, changes, shown) => {
  expect(mapToFinanceInvoice({ ...SENT, ...changes } as Invoice)).toMatchObject(shown);
});
