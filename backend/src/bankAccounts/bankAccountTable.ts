import { ACCOUNT_TYPES } from '@morvela/contract/bankAccounts';
import { boolean, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { instant } from '../database/columnTypes.ts';

export const bankAccounts = pgTable('bank_accounts', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  label: text().notNull(),
  bankName: text('bank_name').notNull(),
  bankBranch: text('bank_branch'),
  accountType: text('account_type', { enum: ACCOUNT_TYPES }),
  /** Sealed. */
  accountNumber: text('account_number').notNull(),
  lastDigits: text('last_digits').notNull(),
  ifsc: text().notNull(),
  upiId: text('upi_id'),
  isDefault: boolean('is_default').notNull().default(false),
  createdAt: instant('created_at').notNull().defaultNow(),
  deletedAt: instant('deleted_at'),
});
