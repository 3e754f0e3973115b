import type { CreateInvoiceBody, Invoice } from '@morvela/contract/invoices';
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { acrossFirms } from '../database/database.ts';
import { addDays, todayInIndia } from '../firms/today.ts';
import { firmAtWork } from '../testing/aTask.ts';
import { invoices } from './invoiceTable.ts';
import { markOverdue } from './markOverdue.ts';

const items = [{ description: 'GSTR-9 annual filing', quantity: 3, unitPrice: 33_33_333.167 }];

const firmThatBills = async () => {
  const { client, managingPartner, colleague, author } = await firmAtWork();
  const invoice = { clientId: client.id, items, taxRate: 18, status: 'DRAFT' } as const;
  const create = (person: typeof author, more: Partial<CreateInvoiceBody> = {}) =>
    person.post<Invoice>('/invoices', { ...invoice, ...more });
  return { client, partner: managingPartner, colleague, author, create };
};

test('a hundred invoices that two people write at once have a hundred numbers in a row', async () => {
  const { partner, colleague, create } = await firmThatBills();
  const write = (notes: string) => Promise.all([create(partner, { notes }), create(colleague, { notes })]);
  const written = await Promise.all(Array.from({ length: 50 }, (_, index) => write(String(index))));
  const numbers = written.flat().map(({ data }) => Number(data.invoiceNumber.replace('INV-', '')));
  expect(numbers.toSorted((a, b) => a - b)).toEqual(Array.from({ length: 100 }, (_, index) => index + 1));

  // What fails takes no number, and that of a deleted draft goes to the next invoice.
  await create(partner, { items: [{ description: 'Audit', quantity: 99_999, unitPrice: 1e9 }] });
  const [first] = written;
  await partner.delete(`/invoices/${first?.[0].data.id}`);
  const next = [await create(partner, { notes: '0' }), await create(partner, { notes: 'last' })];
  expect(next.map(({ data }) => data.invoiceNumber)).toEqual([first?.[0].data.invoiceNumber, 'INV-101']);
});

test('a draft is edited, sent and paid, and changes no more than each step allows', async () => {
  const { partner, create } = await firmThatBills();
  const today = todayInIndia();
  const { data: draft } = await create(partner);
  expect(draft).toMatchObject({
    subtotal: 99_99_999.5,
    taxAmount: 17_99_999.91,
    totalAmount: 1_17_99_999.41,
    dueDate: `${addDays(today, 30)}T00:00:00.000Z`,
    notes: null,
  });
  const path = `/invoices/${draft.id}`;
  const edit = (more: object) =>
    partner.put<Invoice>(path, { items, taxRate: 12.125, notes: 'Thank you', ...more });
  const move = (status: string) => partner.patch<Invoice>(`${path}/status`, { status });

  expect((await edit({})).data).toMatchObject({
    taxRate: 12.125,
    dueDate: draft.dueDate,
    notes: 'Thank you',
  });
  expect((await edit({ dueDate: null, notes: '' })).data).toMatchObject({ dueDate: null, notes: null });
  expect(await edit({ dueDate: addDays(today, -1) })).toMatchObject({
    status: 400,
    message: 'Due date cannot be earlier than the invoice issue date.',
  });
  expect(await move('PAID')).toMatchObject({ status: 409 });
  expect((await move('SENT')).data).toMatchObject({ status: 'SENT', paidAt: null });
  expect(await edit({})).toMatchObject({ status: 409 });
  expect(await partner.delete(path)).toMatchObject({ status: 409 });

  const { data: paid } = await move('PAID');
  expect(paid).toMatchObject({ status: 'PAID', paidAt: expect.any(String) });
  expect((await move('PAID')).data).toEqual(paid);
  expect(await move('SENT')).toMatchObject({ status: 409 });
});

test('an invoice is overdue once its day is over, and can still be paid', async () => {
  const { partner, create } = await firmThatBills();
  const sent = [
    await create(partner, { status: 'SENT' }),
    await create(partner, { status: 'SENT', taxRate: 5 }),
  ];
  const [late, inTime] = sent.map(({ data }) => data.id);
  const today = todayInIndia();
  await acrossFirms(async tx => {
    await tx
      .update(invoices)
      .set({ dueDay: addDays(today, -1) })
      .where(eq(invoices.id, late ?? ''));
    await tx
      .update(invoices)
      .set({ dueDay: today })
      .where(eq(invoices.id, inTime ?? ''));
  });
  await markOverdue();
  const statusOf = async (id?: string) => (await partner.get<Invoice>(`/invoices/${id}`)).data.status;
  expect([await statusOf(late), await statusOf(inTime)]).toEqual(['OVERDUE', 'SENT']);
  await partner.patch(`/invoices/${late}/status`, { status: 'PAID' });
  expect(await statusOf(late)).toBe('PAID');
});

test('each step needs its own right, and the invoice of another firm is not there', async () => {
  const { partner, author, create } = await firmThatBills();
  const { data: draft } = await create(partner);
  const path = `/invoices/${draft.id}`;
  const edited = { items, taxRate: 18, notes: '' };
  const tries = (person: typeof author) => [
    create(person),
    person.put(path, edited),
    person.patch(`${path}/status`, { status: 'SENT' }),
    person.delete(path),
  ];
  const statuses = async (person: typeof author) =>
    (await Promise.all(tries(person))).map(({ status }) => status);
  expect(await statuses(author)).toEqual([403, 403, 403, 403]);
  const { partner: stranger } = await firmThatBills();
  expect(await statuses(stranger)).toEqual([404, 404, 404, 404]);
});
