import { boolean, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { bytes, instant } from '../database/columnTypes.ts';

export const passwords = pgTable('passwords', {
  userId: uuid('user_id').primaryKey(),
  hash: text().notNull(),
  changedAt: instant('changed_at').notNull().defaultNow(),
});

export const signIns = pgTable('sign_ins', {
  tokenHash: bytes('token_hash').primaryKey(),
  userId: uuid('user_id').notNull(),
  provider: text().notNull(),
  signedInAt: instant('signed_in_at').notNull().defaultNow(),
  lastUsedAt: instant('last_used_at').notNull().defaultNow(),
});

export const passwordResets = pgTable('password_resets', {
  tokenHash: bytes('token_hash').primaryKey(),
  userId: uuid('user_id').notNull(),
  expiresAt: instant('expires_at').notNull(),
  usedAt: instant('used_at'),
});

export const installation = pgTable('installation', {
  isOnlyRow: boolean('is_only_row').primaryKey().default(true),
  secretMark: bytes('secret_mark').notNull(),
});
