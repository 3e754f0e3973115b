import type { AttendanceStatus } from '@morvela/contract/attendance';
import type { WorkSchedule } from '@morvela/contract/hrms';
import { minuteOfDayInIndia, todayInIndia } from '../firms/today.ts';

/** "09:30" → 570 */
const minuteOf = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));

export const minutesBetween = (start: Date, end: Date) =>
  Math.max(0, Math.round((end.getTime() - start.getTime()) / 60_000));

export const isWorkingDay = ({ workingDays }: Pick<WorkSchedule, 'workingDays'>, day: string) =>
  workingDays.includes(new Date(day).getUTCDay());

/** From the end of the working hours on. */
export const isDayOver = ({ endTime }: WorkSchedule, day: string, now: Date) => {
  const today = todayInIndia(now);
  return day < today || (day === today && minuteOfDayInIndia(now) >= minuteOf(endTime));
};

type Declared = Extract<AttendanceStatus, 'WORK_FROM_HOME' | 'FIELD_WORK'>;

export const gradeCheckIn = (schedule: WorkSchedule, at: Date, declared?: Declared) => {
  const late = minuteOfDayInIndia(at) - minuteOf(schedule.startTime);
  const lateByMinutes = late > schedule.graceMinutes ? late : 0;
  const status: AttendanceStatus = declared ?? (lateByMinutes > 0 ? 'LATE' : 'PRESENT');
  return { status, lateByMinutes };
};

type Begun = { checkInAt: Date; breakMinutes: number; status: AttendanceStatus };

export const gradeCheckOut = (
  schedule: WorkSchedule,
  { checkInAt, breakMinutes, status }: Begun,
  at: Date,
) => {
  const workedMinutes = Math.max(0, minutesBetween(checkInAt, at) - breakMinutes);
  const overtimeMinutes = Math.max(0, workedMinutes - schedule.expectedHours * 60);
  const early = minuteOf(schedule.endTime) - minuteOfDayInIndia(at);
  return {
    workedMinutes,
    overtimeMinutes,
    isOvertime: overtimeMinutes > schedule.overtimeAfterMinutes,
    earlyByMinutes: early > schedule.earlyCheckoutGraceMinutes ? early : 0,
    status: workedMinutes < schedule.halfDayHours * 60 ? ('HALF_DAY' as const) : status,
  };
};
