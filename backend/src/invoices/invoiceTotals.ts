import type { InvoiceLineItem } from '@morvela/contract/invoices';

/** Exact halves go up. Multiplying and rounding would be wrong for amounts such as 2.675. */
const toPaise = (amount: number) => Number(amount.toFixed(2));

export const invoiceTotals = (items: InvoiceLineItem[], taxRate: number) => {
  const subtotal = items.reduce((sum, { quantity, unitPrice }) => sum + quantity * unitPrice, 0);
  const taxAmount = toPaise((subtotal * taxRate) / 100);
  return { subtotal: toPaise(subtotal), taxRate, taxAmount, totalAmount: toPaise(subtotal + taxAmount) };
};
