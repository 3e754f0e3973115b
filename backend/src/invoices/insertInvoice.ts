import { INVOICE_NUMBER_MAX_LENGTH } from '@morvela/contract/firmSettings';
import { invoiceTotals } from '@morvela/contract/invoiceTotals';
import type { InvoiceLineItem } from '@morvela/contract/invoices';
import { and, eq, inArray } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';
import { takeTurn } from '../database/takeTurn.ts';
import { nextNumbers } from '../firms/nextNumber.ts';
import { badRequest } from '../http/refusals.ts';
import { readFirmSettings } from '../settings/firmSettings.ts';
import { freeInvoiceNumbers, invoices } from './invoiceTable.ts';

/** What its column can hold. */
const LARGEST_TOTAL = 999_999_999_999.99;

type Sums = 'subtotal' | 'taxRate' | 'taxAmount' | 'totalAmount';
type NewInvoice = Omit<typeof invoices.$inferInsert, 'invoiceNumber' | Sums> & { taxRate: number };

/**
 * Gives it the firm's next number. Others who want one wait from here until the transaction ends, so do the rest before:
 * then there are no gaps and no doubles.
 */
export const insertInvoice = async (tx: Tx, { taxRate, ...invoice }: NewInvoice) => {
  const { firmId, items } = invoice;
  const sums = sumsOf(items, taxRate);
  const { invoicePrefix } = await readFirmSettings(tx, firmId);
  await takeTurn(tx, firmId, 'invoice-numbers');
  const number = (await takeFreeNumber(tx, firmId)) ?? (await nextNumbers(tx, firmId, 'invoice', 1));
  const [added] = await tx
    .insert(invoices)
    .values({ ...invoice, ...sums, invoiceNumber: toInvoiceNumber(invoicePrefix, number) })
    .returning();
  if (!added) throw new Error('The invoice was not created');
  return added;
};

/** A longer prefix, from a time when settings took one, loses its end: tax law counts the characters of the whole. */
const toInvoiceNumber = (prefix: string, number: number) => {
  const ending = `-${number}`;
  return prefix.slice(0, INVOICE_NUMBER_MAX_LENGTH - ending.length) + ending;
};

export const sumsOf = (items: InvoiceLineItem[], taxRate: number) => {
  const sums = invoiceTotals(items, taxRate);
  if (sums.totalAmount > LARGEST_TOTAL) throw badRequest('This amount is too large for an invoice.');
  return sums;
};

const takeFreeNumber = async (tx: Tx, firmId: string) => {
  const ofFirm = eq(freeInvoiceNumbers.firmId, firmId);
  const smallest = tx
    .select({ number: freeInvoiceNumbers.number })
    .from(freeInvoiceNumbers)
    .where(ofFirm)
    .orderBy(freeInvoiceNumbers.number)
    .limit(1);
  const [free] = await tx
    .delete(freeInvoiceNumbers)
    .where(and(ofFirm, inArray(freeInvoiceNumbers.number, smallest)))
    .returning();
  return free?.number;
};

/** The next invoice takes the number of one that is gone. */
export const freeNumber = async (tx: Tx, firmId: string, invoiceNumber: string) => {
  const number = Number(invoiceNumber.slice(invoiceNumber.lastIndexOf('-') + 1));
  await tx.insert(freeInvoiceNumbers).values({ firmId, number });
};
