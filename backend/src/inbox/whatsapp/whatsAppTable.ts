import { pgTable, text, uuid } from 'drizzle-orm/pg-core';

export const whatsAppNumbers = pgTable('whatsapp_numbers', {
  accountId: uuid('account_id').primaryKey(),
  firmId: uuid('firm_id').notNull(),
  businessAccountId: text('business_account_id').notNull(),
  phoneNumberId: text('phone_number_id').notNull(),
  /** Sealed. */
  token: text().notNull(),
});
