import { bigint, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core';

export type Folder = 'inbox' | 'sent';

/** Where in a mail a text stands, and how it is written. */
export type TextPart = { part: string; type: string; encoding: string; parameters: Record<string, string> };

export type MailTexts = { plain?: TextPart; html?: TextPart };

export const mailboxFolders = pgTable('mailbox_folders', {
  firmId: uuid('firm_id').notNull(),
  accountId: uuid('account_id').notNull(),
  folder: text().$type<Folder>().notNull(),
  validity: text().notNull(),
});

export const mailboxMails = pgTable('mailbox_mails', {
  firmId: uuid('firm_id').notNull(),
  accountId: uuid('account_id').notNull(),
  folder: text().$type<Folder>().notNull(),
  uid: bigint({ mode: 'number' }).notNull(),
  messageId: text('message_id').notNull(),
  texts: jsonb().$type<MailTexts>().notNull(),
});
