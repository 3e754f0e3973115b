import { pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { instant } from '../database/columnTypes.ts';

export const notifications = pgTable('notifications', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  userId: uuid('user_id').notNull(),
  category: text().notNull(),
  type: text().notNull(),
  title: text().notNull(),
  body: text(),
  linkPath: text('link_path'),
  createdAt: instant('created_at').notNull(),
  readAt: instant('read_at'),
});
