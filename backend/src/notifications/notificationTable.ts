import { pgTable, text, timestamp, uuid } from 'drizzle-orm/pg-core';

export const notifications = pgTable('notifications', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  userId: uuid('user_id').notNull(),
  category: text().notNull(),
  type: text().notNull(),
  title: text().notNull(),
  body: text(),
  linkPath: text('link_path'),
  createdAt: timestamp('created_at', { withTimezone: true, precision: 3 }).notNull(),
  readAt: timestamp('read_at', { withTimezone: true, precision: 3 }),
});
