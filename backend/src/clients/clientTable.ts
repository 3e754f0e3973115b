import { boolean, date, pgTable, text, timestamp, uuid } from 'drizzle-orm/pg-core';

export const clients = pgTable('clients', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  clientNumber: text('client_number'),
  /** Empty until the portals have told the name. */
  name: text().notNull().default(''),
  type: text({ enum: ['INDIVIDUAL', 'COMPANY'] })
    .notNull()
    .default('COMPANY'),
  isActive: boolean('is_active').notNull().default(true),
  source: text().notNull().default('MANUAL'),
  email: text(),
  phone: text(),
  pan: text(),
  /** Encrypted by whoever writes it. */
  gstin: text(),
  gstRegistrationDate: date('gst_registration_date'),
  cinOrLlpNumber: text('cin_or_llp_number'),
  city: text(),
  state: text(),
  assignedToUserId: uuid('assigned_to_user_id'),
  createdByUserId: uuid('created_by_user_id'),
  createdAt: timestamp('created_at', { withTimezone: true }).notNull().defaultNow(),
});
