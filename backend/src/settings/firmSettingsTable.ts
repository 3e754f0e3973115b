import { boolean, integer, numeric, pgTable, text, uuid } from 'drizzle-orm/pg-core';

/** In percent. */
export const DEFAULT_GST_RATE = 18;

/** A firm without a row has the defaults. */
export const firmSettings = pgTable('firm_settings', {
  firmId: uuid('firm_id').primaryKey(),
  invoicePrefix: text('invoice_prefix').notNull().default('INV'),
  dueDays: integer('due_days').notNull().default(30),
  currency: text({ enum: ['INR', 'USD'] })
    .notNull()
    .default('INR'),
  /** For tasks and invoices that name no rate of their own. */
  gstRate: numeric('gst_rate', { precision: 5, scale: 2, mode: 'number' })
    .notNull()
    .default(DEFAULT_GST_RATE),
  footerNotes: text('footer_notes').notNull().default(''),
  isLutEnabled: boolean('is_lut_enabled').notNull().default(false),
  lutNumber: text('lut_number').notNull().default(''),
});
