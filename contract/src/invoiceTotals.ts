import type { InvoiceLineItem } from './invoices.ts';

/** Exact halves go up. Multiplying and rounding would be wrong for amounts such as 2.675. */
export const toPaise = (amount: number) => Number(amount.toFixed(2));

type Line = Pick<InvoiceLineItem, 'quantity' | 'unitPrice'>;

/** What the editor shows, the invoice says. Prices may have parts of a paisa; subtotal and tax make up the total. */
export const invoiceTotals = (lines: Line[], taxRate: number) => {
  const exact = lines.reduce((sum, { quantity, unitPrice }) => sum + quantity * unitPrice, 0);
  const subtotal = toPaise(exact);
  const taxAmount = toPaise((exact * taxRate) / 100);
  return { subtotal, taxRate, taxAmount, totalAmount: toPaise(subtotal + taxAmount) };
};
