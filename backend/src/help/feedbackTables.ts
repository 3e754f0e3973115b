import { pgTable, smallint, text, uuid } from 'drizzle-orm/pg-core';
import { instant } from '../database/columnTypes.ts';

/** One for each person, whatever firm they gave it in. */
export const appRatings = pgTable('app_ratings', {
  userId: uuid('user_id').primaryKey(),
  rating: smallint().notNull(),
  comment: text(),
  createdAt: instant('created_at').notNull().defaultNow(),
});

export const issueReports = pgTable('issue_reports', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  userId: uuid('user_id').notNull(),
  title: text().notNull(),
  description: text().notNull(),
  screenshotAssetId: uuid('screenshot_asset_id'),
  createdAt: instant('created_at').notNull().defaultNow(),
  /** Set by those who look after the application. */
  resolvedAt: instant('resolved_at'),
});
