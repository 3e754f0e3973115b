import { RECORDING_MODES } from '@morvela/contract/huddles';
import type { HuddleJobError, HuddleSummary } from '@morvela/contract/huddles';
import { boolean, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { instant } from '../database/columnTypes.ts';

/** Voice calls. While one runs, `endedAt` is null. */
export const huddles = pgTable('huddles', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  threadId: uuid('thread_id').notNull(),
  startedByUserId: uuid('started_by_user_id').notNull(),
  /** Everybody who has joined so far. */
  participantIds: uuid('participant_ids').array().notNull(),
  /** Those who are still in the call. */
  presentIds: uuid('present_ids').array().notNull(),
  startedAt: instant('started_at').notNull().defaultNow(),
  answeredAt: instant('answered_at'),
  endedAt: instant('ended_at'),
  endedByUserId: uuid('ended_by_user_id'),
  endReason: text('end_reason'),
  isRecorded: boolean('is_recorded').notNull().default(false),
  recordingStatus: text('recording_status', { enum: ['NONE', 'RECORDING', 'READY', 'FAILED'] })
    .notNull()
    .default('NONE'),
  isRecordingMissed: boolean('is_recording_missed').notNull().default(false),
  transcriptStatus: text('transcript_status', { enum: ['NONE', 'PROCESSING', 'READY', 'FAILED'] })
    .notNull()
    .default('NONE'),
  transcriptError: text('transcript_error').$type<HuddleJobError>(),
  summaryStatus: text('summary_status', { enum: ['NONE', 'PROCESSING', 'READY', 'FAILED'] })
    .notNull()
    .default('NONE'),
  summaryError: text('summary_error').$type<HuddleJobError>(),
  summary: jsonb().$type<HuddleSummary>(),
});

/** What one person said, from one moment on. */
export const huddleRecordings = pgTable('huddle_recordings', {
  firmId: uuid('firm_id').notNull(),
  huddleId: uuid('huddle_id').notNull(),
  userId: uuid('user_id').notNull(),
  startedAt: instant('started_at').notNull(),
  assetId: uuid('asset_id').notNull(),
});

/** When people spoke, as their windows noticed it. */
export const huddleSpeech = pgTable('huddle_speech', {
  firmId: uuid('firm_id').notNull(),
  huddleId: uuid('huddle_id').notNull(),
  userId: uuid('user_id').notNull(),
  startAt: instant('start_at').notNull(),
  endAt: instant('end_at').notNull(),
});

export const huddleSettings = pgTable('huddle_settings', {
  firmId: uuid('firm_id').primaryKey(),
  huddlesEnabled: boolean('huddles_enabled').notNull().default(true),
  huddleRecordingMode: text('huddle_recording_mode', { enum: RECORDING_MODES }).notNull().default('OFF'),
});
