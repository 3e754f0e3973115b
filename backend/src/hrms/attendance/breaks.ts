import type { BreakStatus } from '@morvela/contract/attendance';
import type { WorkSchedule } from '@morvela/contract/hrms';
import type { AttendanceBreak, AttendanceDay } from '../attendanceTables.ts';
import { minutesBetween } from '../workingDay.ts';

const MINUTE_MS = 60_000;

const lengthOf = ({ startedAt, endedAt }: AttendanceBreak, now: Date) =>
  Math.max(0, (endedAt ?? now).getTime() - startedAt.getTime());

const total = (breaks: AttendanceBreak[], now: Date) =>
  breaks.reduce((sum, one) => sum + lengthOf(one, now), 0);

/** When the running break reaches the end of the day's allowance. */
const endOfAllowance = (
  { breakMinutes }: WorkSchedule,
  breaks: AttendanceBreak[],
  running: AttendanceBreak,
) => {
  const used = total(
    breaks.filter(one => one !== running),
    running.startedAt,
  );
  return new Date(running.startedAt.getTime() + Math.max(0, breakMinutes * MINUTE_MS - used));
};

/** Where the schedule says so, a break ended by itself once the allowance was used up, whether or not anybody looked. */
export const settleBreaks = (schedule: WorkSchedule, breaks: AttendanceBreak[], now: Date) =>
  breaks.map(one => {
    if (one.endedAt || !schedule.breakAutoEndEnabled) return one;
    const endedAt = endOfAllowance(schedule, breaks, one);
    return endedAt > now ? one : { ...one, endedAt, endReason: 'AUTO_EXHAUSTED' as const };
  });

export const totalBreakMinutes = (breaks: AttendanceBreak[], now: Date) =>
  Math.round(total(breaks, now) / MINUTE_MS);

/** With the one that runs, where the day's own breaks are not at hand. `now` is null once the day is over. */
export const breakMinutesSoFar = (
  { breakAutoEndEnabled, breakMinutes: allowance }: WorkSchedule,
  { breakMinutes }: Pick<AttendanceDay, 'breakMinutes'>,
  runningSince: Date | undefined,
  now: Date | null,
) => {
  if (!runningSince) return breakMinutes;
  const left = breakAutoEndEnabled ? Math.max(0, allowance - breakMinutes) : Infinity;
  // Nobody knows when a break ended that nobody ended.
  const running = now ? minutesBetween(runningSince, now) : breakAutoEndEnabled ? left : 0;
  return breakMinutes + Math.min(running, left);
};

/** Takes breaks that have been settled. */
export const toBreakStatus = (
  schedule: WorkSchedule,
  breaks: AttendanceBreak[],
  isAtWork: boolean,
  now: Date,
): BreakStatus => {
  const running = breaks.find(({ endedAt }) => !endedAt);
  const allowanceMinutes = schedule.breakMinutes;
  const totalMinutes = totalBreakMinutes(breaks, now);
  // A minute of the allowance is gone once it is over: the clock that counts down to its end must not jump ahead.
  const consumedMinutes = Math.floor(total(breaks, now) / MINUTE_MS);
  const remainingMinutes = Math.max(0, allowanceMinutes - consumedMinutes);
  const isExhausted = remainingMinutes === 0;
  const blockedReason = whyNoBreak(schedule, isAtWork, isExhausted);
  return {
    isOnBreak: Boolean(running),
    canStart: !running && !blockedReason,
    blockedReason,
    allowanceMinutes,
    consumedMinutes,
    totalMinutes,
    remainingMinutes,
    overrunMinutes: Math.max(0, totalMinutes - allowanceMinutes),
    isWarning: Boolean(running) && !isExhausted && remainingMinutes <= schedule.breakWarningMinutes,
    isExhausted,
    autoEndAt: running && endOfAllowance(schedule, breaks, running).toISOString(),
    sessions: breaks.map(one => ({
      id: one.id,
      startedAt: one.startedAt.toISOString(),
      endedAt: one.endedAt?.toISOString(),
      endReason: one.endReason ?? undefined,
      minutes: Math.round(lengthOf(one, now) / MINUTE_MS),
    })),
  };
};

const whyNoBreak = (schedule: WorkSchedule, isAtWork: boolean, isExhausted: boolean) => {
  if (!isAtWork) return 'Check in before you take a break.';
  if (schedule.breakMinutes === 0) return 'Your schedule has no breaks.';
  // Otherwise a longer break is recorded as what it is.
  if (isExhausted && schedule.breakAutoEndEnabled) return 'You have used your break allowance for today.';
  return undefined;
};
