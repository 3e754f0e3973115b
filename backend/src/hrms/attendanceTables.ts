import { APPROVAL_STATUSES, ATTENDANCE_STATUSES, CORRECTION_REASONS } from '@morvela/contract/attendance';
import { boolean, date, integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { instant } from '../database/columnTypes.ts';

/** A day that somebody began. It keeps the grades that it got then, whatever becomes of the schedule. */
export const attendanceDays = pgTable('attendance_days', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  userId: uuid('user_id').notNull(),
  day: date().notNull(),
  checkInAt: instant('check_in_at'),
  checkOutAt: instant('check_out_at'),
  status: text({ enum: ATTENDANCE_STATUSES }).notNull(),
  lateByMinutes: integer('late_by_minutes').notNull().default(0),
  earlyByMinutes: integer('early_by_minutes').notNull().default(0),
  /** Of the breaks that have ended. */
  breakMinutes: integer('break_minutes').notNull().default(0),
  /** Null until the check-out. */
  workedMinutes: integer('worked_minutes'),
  overtimeMinutes: integer('overtime_minutes').notNull().default(0),
  isOvertime: boolean('is_overtime').notNull().default(false),
  /** Measured at the desk; both null while nothing was. */
  activeSeconds: integer('active_seconds'),
  idleSeconds: integer('idle_seconds'),
  /** The end of the last stretch that was measured: no moment counts twice. */
  measuredUntil: instant('measured_until'),
  /** Where somebody said they work. A short day at home is half a day, and still one at home. */
  declared: text({ enum: ['WORK_FROM_HOME', 'FIELD_WORK'] }),
  workLocation: text('work_location'),
  /** Whether somebody changed the day after the fact. */
  isCorrected: boolean('is_corrected').notNull().default(false),
  /** Whether the status was chosen by somebody, so that the times don't decide it. */
  isStatusChosen: boolean('is_status_chosen').notNull().default(false),
});

export const attendanceBreaks = pgTable('attendance_breaks', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  attendanceDayId: uuid('attendance_day_id').notNull(),
  startedAt: instant('started_at').notNull(),
  /** Null while the break runs. */
  endedAt: instant('ended_at'),
  endReason: text('end_reason', { enum: ['AUTO_EXHAUSTED'] }),
});

const status = (name: string) => text(name, { enum: ATTENDANCE_STATUSES });

export const attendanceCorrections = pgTable('attendance_corrections', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  userId: uuid('user_id').notNull(),
  day: date().notNull(),
  /** How the day stood when the request was made. */
  previousStatus: status('previous_status'),
  previousCheckInAt: instant('previous_check_in_at'),
  previousCheckOutAt: instant('previous_check_out_at'),
  requestedStatus: status('requested_status'),
  requestedCheckInAt: instant('requested_check_in_at'),
  requestedCheckOutAt: instant('requested_check_out_at'),
  reasonCategory: text('reason_category', { enum: CORRECTION_REASONS }),
  reason: text().notNull(),
  status: text({ enum: APPROVAL_STATUSES }).notNull().default('PENDING'),
  reviewedByUserId: uuid('reviewed_by_user_id'),
  reviewNote: text('review_note'),
  createdAt: instant('created_at').notNull().defaultNow(),
});

export type AttendanceDay = typeof attendanceDays.$inferSelect;
export type AttendanceBreak = typeof attendanceBreaks.$inferSelect;
