import type { InvoiceLineItem, UpdateInvoiceBody } from '@morvela/contract/invoices';
import { toISODate } from '../formatters/dates.ts';

/** In percent. */
export const DEFAULT_TAX_RATE = 18;

/** A line as it is being written. */
export type DraftItem = InvoiceLineItem;

export const EMPTY_DRAFT_ITEM: DraftItem = { description: '', quantity: 1, unitPrice: 0 };

export const toDraftItems = (items: InvoiceLineItem[] | undefined): DraftItem[] =>
  items?.length ? items : [EMPTY_DRAFT_ITEM];

const hasDescription = ({ description }: DraftItem) => description.trim() !== '';
const hasPrice = ({ unitPrice }: DraftItem) => unitPrice > 0;
const isComplete = (line: DraftItem) => hasDescription(line) && hasPrice(line);

/** What an invoice can hold of the lines: a blank one is no line. */
export const toItemInputs = (lines: DraftItem[]): InvoiceLineItem[] =>
  lines.filter(isComplete).map(({ description, quantity, unitPrice, rateCardId }) => ({
    description: description.trim(),
    quantity,
    unitPrice,
    rateCardId,
  }));

export const isValidQuantity = (quantity: number) => Number.isInteger(quantity) && quantity >= 1;

export const hasQuantityError = (line: DraftItem) =>
  (hasDescription(line) || hasPrice(line)) && !isValidQuantity(line.quantity);

export const partialRowError = (line: DraftItem) => {
  if (hasDescription(line) === hasPrice(line)) return undefined;
  return hasPrice(line) ? 'missingDescription' : 'missingAmount';
};

/** The day that a date field shows. */
export const toDateInputValue = (iso: string | null | undefined) =>
  iso && !Number.isNaN(Date.parse(iso)) ? toISODate(iso) : '';

/** Names the due date only if it was changed. */
export const dueDatePatch = (initial: string, current: string): Pick<UpdateInvoiceBody, 'dueDate'> =>
  initial === current ? {} : { dueDate: current || null };

type Draft = {
  clientId: string;
  lines: DraftItem[];
  dueDate: string;
  issueDate: string;
  initialDueDate?: string;
};

/** The first thing that keeps an invoice from being saved. */
export const getInvoiceFormError = ({ clientId, lines, dueDate, issueDate, initialDueDate = '' }: Draft) => {
  if (!clientId) return 'selectClient';
  if (lines.some(hasQuantityError)) return 'invalidQuantity';
  const partial = lines.map(partialRowError).find(Boolean);
  if (partial) return partial;
  if (!lines.some(isComplete)) return 'noItems';
  // A draft whose day has passed meanwhile can still be saved.
  if (dueDate && dueDate !== initialDueDate && dueDate < issueDate) return 'dueBeforeIssue';
  return undefined;
};
