import { integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { instant } from '../database/columnTypes.ts';

/** Files of a firm. Their bytes lie in the file store, under the id. */
export const assets = pgTable('assets', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  fileName: text('file_name').notNull(),
  mimeType: text('mime_type').notNull(),
  size: integer().notNull(),
  /** Who does not see this task does not see the file either. */
  taskId: uuid('task_id'),
  uploadedByUserId: uuid('uploaded_by_user_id'),
  createdAt: instant('created_at').notNull().defaultNow(),
  /** Null until the sender has said that everything was sent. */
  confirmedAt: instant('confirmed_at'),
  /** Null for what stays. */
  expiresAt: instant('expires_at'),
});

export type Asset = typeof assets.$inferSelect;

/** Ids of assets that are gone while their bytes may still be there. The database fills it. */
export const discardedFiles = pgTable('discarded_files', { id: uuid().primaryKey() });
