import { z } from 'zod';
import { day, text } from './texts.ts';

/** A firm's HR settings, always saved whole. */
export const hrmsSettingsBody = z.object({
  /** While off, nobody checks in or is asked to, and no attendance or leave can be recorded. */
  hrmsEnabled: z.boolean(),
  /** An employee's id is this prefix, a dash and a number of at least four digits. */
  employeePrefix: text(20).min(1, 'Enter an employee ID prefix.'),
  attendanceSelfServiceEnabled: z.boolean(),
  attendanceGeolocationEnabled: z.boolean(),
  attendanceCorrectionWindowDays: z.int().min(0).max(365),
  activityTrackingEnabled: z.boolean(),
  activityIdleThresholdSeconds: z.literal([120, 300, 600, 900]),
  /** 1 is January. */
  leaveYearStartMonth: z.int().min(1).max(12),
  allowSelfLeaveApproval: z.boolean(),
});
export type HrmsSettingsBody = z.infer<typeof hrmsSettingsBody>;

export type HrmsSettings = HrmsSettingsBody & { employeeLastNumber: number };

/** The hours that somebody's days are measured by. */
export type WorkSchedule = {
  id: string;
  name: string;
  /** 0 is Sunday. */
  workingDays: number[];
  /** "09:30", like every time of day here. */
  startTime: string;
  endTime: string;
  /** What a day allows in breaks; 0 allows none. */
  breakMinutes: number;
  /** Whether a break ends by itself once the allowance is used up. */
  breakAutoEndEnabled: boolean;
  breakWarningMinutes: number;
  expectedHours: number;
  overtimeAfterMinutes: number;
  graceMinutes: number;
  earlyCheckoutGraceMinutes: number;
  /** Whoever works less than this has been there for half a day. */
  halfDayHours: number;
  autoAbsentEnabled: boolean;
  isDefault: boolean;
};

export const ATTENDANCE_STATUSES = [
  'PRESENT',
  'LATE',
  'ABSENT',
  'HALF_DAY',
  'LEAVE',
  'HOLIDAY',
  'WEEKLY_OFF',
  'WORK_FROM_HOME',
  'FIELD_WORK',
  'MISSING_CHECK_IN',
  'MISSING_CHECK_OUT',
] as const;
export type AttendanceStatus = (typeof ATTENDANCE_STATUSES)[number];

/** Somebody's day. Days are "YYYY-MM-DD" in India, moments are instants. */
export type AttendanceRecord = {
  id: string;
  userId: string;
  date: string;
  status: AttendanceStatus;
  checkInAt?: string;
  checkOutAt?: string;
  workedMinutes?: number;
  /** The worked time in words. */
  workedDuration?: string;
  breakMinutes?: number;
  overtimeMinutes?: number;
  /** Whether the overtime is long enough to count. */
  isOvertime: boolean;
  isLate: boolean;
  lateByMinutes: number;
  isEarlyCheckout: boolean;
  earlyByMinutes: number;
  /** Null while nothing was measured, which is not the same as 0. */
  activePercentage: number | null;
  activeMinutes?: number;
  idleMinutes?: number;
  workLocation?: string;
};

export type BreakSession = {
  id: string;
  startedAt: string;
  /** Missing while the break runs. */
  endedAt?: string;
  /** Set when the break ended by itself. */
  endReason?: 'AUTO_EXHAUSTED';
  minutes: number;
};

export type BreakStatus = {
  isOnBreak: boolean;
  canStart: boolean;
  blockedReason?: string;
  allowanceMinutes: number;
  /** Of the allowance, so far. */
  consumedMinutes: number;
  totalMinutes: number;
  remainingMinutes: number;
  overrunMinutes: number;
  isWarning: boolean;
  isExhausted: boolean;
  autoEndAt?: string;
  sessions: BreakSession[];
};

export type AttendanceToday = {
  /** The day that counts as today. */
  date: string;
  hrmsEnabled: boolean;
  isWorkingDay: boolean;
  holidayName?: string;
  /** The kind of approved leave that covers today. */
  onLeave?: string;
  canCheckIn: boolean;
  canCheckOut: boolean;
  /** The last day that was begun and never ended. */
  previousOpenDay?: {
    date: string;
    checkInAt: string;
    activityTracked: boolean;
    activeMinutes: number;
    idleMinutes: number;
  };
  /** Missing until the first check-in. */
  attendance?: AttendanceRecord;
  schedule: WorkSchedule;
  breaks: BreakStatus;
  activity: { enabled: boolean; idleThresholdSeconds: number };
};

/** Whoever works in the office declares nothing. */
export const checkInBody = z.object({
  source: z.literal('DESKTOP').optional(),
  declaredStatus: z.enum(['WORK_FROM_HOME', 'FIELD_WORK']).optional(),
});
export type CheckInBody = z.infer<typeof checkInBody>;

type AttendanceCounts = {
  totalEmployees: number;
  presentToday: number;
  onLeave: number;
  absentToday: number;
  lateToday: number;
  missingCheckouts: number;
  notYetCheckedIn: number;
};

export type DepartmentAttendance = AttendanceCounts & { department: string };

/** The firm's attendance on one day. */
export type AttendanceDashboard = AttendanceCounts & {
  attendancePercentage: number;
  workingFromHome: number;
  averageWorkedMinutes: number;
  byDepartment: DepartmentAttendance[];
};

export const attendanceDashboardQuery = z.object({ date: day().optional() });

const TREND_DAYS_MAX = 400;

export const attendanceTrendQuery = z
  .object({ from: day(), to: day() })
  .refine(({ from, to }) => from <= to, 'Choose a start date on or before the end date.')
  .refine(
    ({ from, to }) => Date.parse(to) - Date.parse(from) < TREND_DAYS_MAX * 86_400_000,
    'Choose a range of at most a year.',
  );

export type AttendanceTrendPoint = {
  date: string;
  isWorkingDay: boolean;
  /** Employees on the rolls that day. */
  headcount: number;
  /** Whether anything was recorded. */
  hasRecord: boolean;
  active: number;
  onTime: number;
  late: number;
  /** Left early. */
  early: number;
  onLeave: number;
  absent: number;
};
