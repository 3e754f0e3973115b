import { boolean, integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { instant } from '../database/columnTypes.ts';

/** The recommended scale of fees, the same for every firm. An entry without amounts is charged on time spent. */
export const globalRateCards = pgTable('global_rate_cards', {
  id: uuid().primaryKey().defaultRandom(),
  position: integer().notNull(),
  name: text().notNull(),
  section: text().notNull(),
  subsection: text(),
  category: text(),
  billingType: text('billing_type').notNull().default('FIXED'),
  isTimeBased: boolean('is_time_based').notNull().default(false),
  /** In rupees, one for each class of city. */
  amountA: integer('amount_a'),
  amountB: integer('amount_b'),
  amountC: integer('amount_c'),
  rateText: text('rate_text'),
});

/** A firm's own price, or with a client its price for that one; of an entry of the scale, or of a service beside it. */
export const rateCards = pgTable('rate_cards', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  clientId: uuid('client_id'),
  globalRateCardId: uuid('global_rate_card_id'),
  name: text().notNull(),
  section: text(),
  category: text(),
  amount: integer().notNull(),
  createdAt: instant('created_at').notNull().defaultNow(),
});
