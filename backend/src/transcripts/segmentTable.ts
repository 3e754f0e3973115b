import { integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';

/** A call in writing, turn by turn. A turn in which no word was understood has no text. */
export const huddleSegments = pgTable('huddle_segments', {
  firmId: uuid('firm_id').notNull(),
  huddleId: uuid('huddle_id').notNull(),
  idx: integer().notNull(),
  userId: uuid('user_id').notNull(),
  startMs: integer('start_ms').notNull(),
  text: text().notNull(),
});
