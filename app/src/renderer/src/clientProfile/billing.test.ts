import { expect, test } from 'vitest';
import type { FinanceInvoice } from '../finances/financeInvoice.ts';
import { billingTotals, breakdownOf } from './billing.ts';

const invoice = (totalAmount: number, status: FinanceInvoice['status']) =>
  ({ totalAmount, status }) as FinanceInvoice;

test('what is billed, received, open and overdue adds up to the paisa', () => {
  const invoices = [invoice(0.1, 'draft'), invoice(0.2, 'paid'), invoice(99_99_999.5, 'overdue')];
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
    { taxAmount: 450, status: 'paid', paidAt: '4 Jan 2027' },
    'Subtotal: ₹2,500.00 · GST (18%): ₹450.00 · Paid: 4 Jan 2027',
  ],
])('an invoice with %j reads "%s"', (more, text) => {
  expect(breakdownOf({ subtotal: 2500, taxRate: 18, ...more } as FinanceInvoice)).toBe(text);
});
