import { jsonb, pgTable, uuid } from 'drizzle-orm/pg-core';
import { instant } from '../database/columnTypes.ts';

export const jobProgress = pgTable('job_progress', {
  jobId: uuid('job_id').primaryKey(),
  firmId: uuid('firm_id').notNull(),
  progress: jsonb().notNull(),
  savedAt: instant('saved_at').notNull().defaultNow(),
});
