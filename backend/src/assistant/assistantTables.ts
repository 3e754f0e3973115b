import type { AssistantAttachment } from '@morvela/contract/assistant';
import { bigint, boolean, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { instant } from '../database/columnTypes.ts';

const own = { firmId: uuid('firm_id').notNull(), userId: uuid('user_id').notNull() };

/** Private to one person: the ids of two people's chats may even be the same. */
export const assistantChats = pgTable('assistant_chats', {
  ...own,
  id: uuid().notNull(),
  title: text(),
  /** Whether strangers spoke in it: in files, task briefs, or what was looked up for an answer. */
  hasQuotes: boolean('has_quotes').notNull().default(false),
  /** Until then some process is sure to be writing an answer, and it goes on saying so. */
  answeringUntil: instant('answering_until'),
  createdAt: instant('created_at').notNull().defaultNow(),
  updatedAt: instant('updated_at').notNull().defaultNow(),
});

export const assistantMessages = pgTable('assistant_messages', {
  id: bigint({ mode: 'number' }).primaryKey().generatedAlwaysAsIdentity(),
  ...own,
  chatId: uuid('chat_id').notNull(),
  role: text({ enum: ['user', 'assistant'] }).notNull(),
  content: text().notNull(),
  /** What the files say that came with a question. */
  files: jsonb().$type<AssistantAttachment[]>().notNull().default([]),
  createdAt: instant('created_at').notNull().defaultNow(),
});

/** What the assistant has learnt, each time for one person. */
export const assistantMemories = pgTable('assistant_memories', {
  id: bigint({ mode: 'number' }).primaryKey().generatedAlwaysAsIdentity(),
  ...own,
  /** The client that it is about; null for what it says of the person. */
  clientId: uuid('client_id'),
  content: text().notNull(),
  updatedAt: instant('updated_at').notNull().defaultNow(),
});
