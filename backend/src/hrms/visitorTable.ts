import { pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { instant } from '../database/columnTypes.ts';

export const visitors = pgTable('visitors', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  name: text().notNull(),
  /** Ten digits. */
  phone: text().notNull(),
  email: text(),
  company: text(),
  purpose: text(),
  notes: text(),
  /** At most one of the two: a member, or a name that was typed in. */
  hostUserId: uuid('host_user_id'),
  hostName: text('host_name'),
  arrivedAt: instant('arrived_at').notNull().defaultNow(),
  leftAt: instant('left_at'),
  registeredByUserId: uuid('registered_by_user_id'),
});
