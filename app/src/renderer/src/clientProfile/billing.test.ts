import type { Invoice } from '@morvela/contract/invoices';
import { expect, test } from 'vitest';
import { billingTotals, breakdownOf } from './billing.ts';

const invoice = (totalAmount: number, status: Invoice['status']) => ({ totalAmount, status }) as Invoice;

test('what is billed, received, open and overdue adds up to the paisa', () => {
  const invoices = [invoice(0.1, 'DRAFT'), invoice(0.2, 'PAID'), invoice(99_99_999.5, 'OVERDUE')];
  expect(billingTotals(invoices)).toEqual({
    totalBilled: 99_99_999.8,
    amountReceived: 0.2,
    outstanding: 99_99_999.6,
    overdue: 99_99_999.5,
  });
});

test.each([
  [{ taxAmount: 0 }, 'Subtotal: ₹2,500.00'],
  [
    { taxAmount: 450, status: 'PAID', paidAt: '2027-01-04T00:00:00Z' },
    'Subtotal: ₹2,500.00 · GST (18%): ₹450.00 · Paid: 04 Jan 2027',
  ],
])('an invoice with %j reads "%s"', (more, text) => {
  expect(breakdownOf({ subtotal: 2500, taxRate: 18, ...more } as Invoice)).toBe(text);
});
