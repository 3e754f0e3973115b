import { integer, pgTable, smallint, text, uuid } from 'drizzle-orm/pg-core';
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

export const notificationPreferences = pgTable('notification_preferences', {
  userId: uuid('user_id').primaryKey(),
  revision: integer().notNull().default(1),
  pausedUntil: instant('paused_until'),
  quietStartMin: smallint('quiet_start_min'),
  quietEndMin: smallint('quiet_end_min'),
  timezone: text().notNull().default('Asia/Kolkata'),
  desktopMuted: text('desktop_muted').array().notNull().default([]),
  pushMuted: text('push_muted').array().notNull().default([]),
});
