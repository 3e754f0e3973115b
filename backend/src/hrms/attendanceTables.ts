import { ATTENDANCE_STATUSES } from '@morvela/contract/attendance';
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

export type AttendanceDay = typeof attendanceDays.$inferSelect;
export type AttendanceBreak = typeof attendanceBreaks.$inferSelect;
