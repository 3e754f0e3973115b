import { z } from 'zod';
import { optionalText, pageQuery } from './query.ts';

export const INVOICE_STATUSES = ['DRAFT', 'SENT', 'OVERDUE', 'PAID', 'CANCELLED'] as const;

export type InvoiceLineItem = {
  description: string;
  quantity: number;
  /** In rupees, without tax. */
  unitPrice: number;
  /** The rate that the line was priced from. */
  rateCardId?: string;
};

export type Invoice = {
  id: string;
  invoiceNumber: string;
  /** Null for a bill to another firm. */
  clientId: string | null;
  /** Who is billed. */
  clientName: string;
  /** "circle" for work that was done for another firm. */
  source: 'firm' | 'circle';
  items: InvoiceLineItem[];
  subtotal: number;
  /** In percent, for the whole invoice. */
  taxRate: number;
  taxAmount: number;
  totalAmount: number;
  dueDate: string | null;
  notes: string | null;
  status: (typeof INVOICE_STATUSES)[number];
  pdfUrl: string | null;
  createdAt: string;
  paidAt: string | null;
};

export const invoiceListQuery = pageQuery().extend({
  clientId: z.uuid().optional(),
  status: z.enum(INVOICE_STATUSES).optional(),
  source: z.enum(['firm', 'circle']).optional(),
  /** Part of a number or of the client's name. */
  search: optionalText,
});
export type InvoiceListQuery = Partial<z.output<typeof invoiceListQuery>>;
