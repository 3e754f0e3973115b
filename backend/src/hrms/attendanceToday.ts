import type { AttendanceRecord, AttendanceToday } from '@morvela/contract/attendance';
import type { WorkSchedule } from '@morvela/contract/hrms';
import { and, asc, desc, eq, getTableColumns, gte, isNotNull, isNull, lt, lte, or } from 'drizzle-orm';
import { columnDefaults } from '../database/columnDefaults.ts';
import { inFirm, type Tx } from '../database/database.ts';
import { addDays, todayInIndia } from '../firms/today.ts';
import type { Member } from '../http/member.ts';
import { type AttendanceDay, attendanceBreaks, attendanceDays } from './attendanceTables.ts';
import { settleBreaks, toBreakStatus, totalBreakMinutes } from './breaks.ts';
import { hrmsSettings } from './hrmsSettingsTable.ts';
import { employees, holidays, leaveRequests, leaveTypes, workSchedules } from './staffTables.ts';
import { isStanding, STANDARD_SCHEDULE } from './workforce.ts';
import { isWorkingDay, minutesBetween } from './workingDay.ts';

export const getAttendanceToday = (member: Member) =>
  inFirm(member, async tx => toToday(await readDay(tx, member)));

export type Day = Awaited<ReturnType<typeof readDay>>;

/** Everything that decides what somebody may do today. */
export const readDay = async (tx: Tx, member: Member) => {
  const { firmId, userId } = member;
  const now = new Date();
  const today = todayInIndia(now);
  const own = and(eq(attendanceDays.firmId, firmId), eq(attendanceDays.userId, userId));
  const [[saved], schedule, [holiday], [leave], [attendance], taken, [open]] = await Promise.all([
    tx.select().from(hrmsSettings).where(eq(hrmsSettings.firmId, firmId)),
    readSchedule(tx, firmId, userId),
    tx
      .select({ name: holidays.name })
      .from(holidays)
      .where(and(eq(holidays.firmId, firmId), eq(holidays.day, today), eq(holidays.isOptional, false))),
    tx
      .select({ name: leaveTypes.name })
      .from(leaveRequests)
      .innerJoin(
        leaveTypes,
        and(eq(leaveTypes.firmId, leaveRequests.firmId), eq(leaveTypes.id, leaveRequests.leaveTypeId)),
      )
      .where(
        and(
          isStanding(member),
          eq(leaveRequests.userId, userId),
          lte(leaveRequests.firstDay, today),
          gte(leaveRequests.lastDay, today),
        ),
      )
      .limit(1),
    tx
      .select()
      .from(attendanceDays)
      .where(and(own, eq(attendanceDays.day, today))),
    tx
      .select(getTableColumns(attendanceBreaks))
      .from(attendanceBreaks)
      .innerJoin(
        attendanceDays,
        and(
          eq(attendanceDays.firmId, attendanceBreaks.firmId),
          eq(attendanceDays.id, attendanceBreaks.attendanceDayId),
        ),
      )
      .where(and(own, eq(attendanceDays.day, today)))
      .orderBy(asc(attendanceBreaks.startedAt)),
    tx
      .select()
      .from(attendanceDays)
      .where(
        and(
          own,
          lt(attendanceDays.day, today),
          isNotNull(attendanceDays.checkInAt),
          isNull(attendanceDays.checkOutAt),
        ),
      )
      .orderBy(desc(attendanceDays.day))
      .limit(1),
  ]);
  const settings = saved ?? columnDefaults(getTableColumns(hrmsSettings));
  // What lies further back can no longer be corrected, so nobody is reminded of it.
  const oldest = addDays(today, -settings.attendanceCorrectionWindowDays);
  return {
    now,
    today,
    settings,
    schedule,
    holidayName: holiday?.name,
    onLeave: leave?.name,
    attendance,
    breaks: settleBreaks(schedule, taken, now),
    previousOpen: open && open.day >= oldest ? open : undefined,
  };
};

/** Somebody's own schedule, else the firm's default. */
const readSchedule = async (tx: Tx, firmId: string, userId: string): Promise<WorkSchedule> => {
  const { firmId: _firm, ...columns } = getTableColumns(workSchedules);
  const [schedule] = await tx
    .select(columns)
    .from(workSchedules)
    .leftJoin(employees, and(eq(employees.firmId, workSchedules.firmId), eq(employees.userId, userId)))
    .where(
      and(
        eq(workSchedules.firmId, firmId),
        or(eq(workSchedules.id, employees.workScheduleId), eq(workSchedules.isDefault, true)),
      ),
    )
    .orderBy(asc(workSchedules.isDefault))
    .limit(1);
  return schedule ?? STANDARD_SCHEDULE;
};

export const isAtWork = (attendance: AttendanceDay | undefined) =>
  Boolean(attendance?.checkInAt && !attendance.checkOutAt);

export const whyNoCheckIn = ({ settings, attendance, holidayName, schedule, today }: Day) => {
  if (!settings.hrmsEnabled) return 'Attendance is turned off for this firm.';
  if (attendance?.checkInAt) return 'You are already checked in for today.';
  if (holidayName) return `Today is ${holidayName}, so there is nothing to check in to.`;
  if (!isWorkingDay(schedule, today))
    return 'Today is a weekly off on your schedule, so there is nothing to check in to.';
  if (!settings.attendanceSelfServiceEnabled)
    return 'Self-service attendance is turned off for this firm, so HR records your attendance for you.';
  return undefined;
};

export const toToday = (day: Day): AttendanceToday => {
  const { settings, schedule, attendance, previousOpen, now } = day;
  return {
    date: day.today,
    hrmsEnabled: settings.hrmsEnabled,
    isWorkingDay: isWorkingDay(schedule, day.today),
    holidayName: day.holidayName,
    onLeave: day.onLeave,
    canCheckIn: !whyNoCheckIn(day),
    canCheckOut: settings.hrmsEnabled && isAtWork(attendance),
    previousOpenDay: previousOpen?.checkInAt
      ? {
          date: previousOpen.day,
          checkInAt: previousOpen.checkInAt.toISOString(),
          activityTracked: previousOpen.activeSeconds !== null,
          activeMinutes: toMinutes(previousOpen.activeSeconds),
          idleMinutes: toMinutes(previousOpen.idleSeconds),
        }
      : undefined,
    attendance: attendance && toAttendanceRecord(attendance, totalBreakMinutes(day.breaks, now), now),
    schedule,
    breaks: toBreakStatus(schedule, day.breaks, isAtWork(attendance), now),
    activity: {
      enabled: settings.activityTrackingEnabled,
      idleThresholdSeconds: settings.activityIdleThresholdSeconds,
    },
  };
};

const toMinutes = (seconds: number | null) => Math.round((seconds ?? 0) / 60);

const toAttendanceRecord = (day: AttendanceDay, breakMinutes: number, now: Date): AttendanceRecord => {
  const workedMinutes =
    day.workedMinutes ??
    (day.checkInAt ? Math.max(0, minutesBetween(day.checkInAt, now) - breakMinutes) : undefined);
  const measured = (day.activeSeconds ?? 0) + (day.idleSeconds ?? 0);
  return {
    id: day.id,
    userId: day.userId,
    date: day.day,
    status: day.status,
    checkInAt: day.checkInAt?.toISOString(),
    checkOutAt: day.checkOutAt?.toISOString(),
    workedMinutes,
    workedDuration: workedMinutes === undefined ? undefined : inWords(workedMinutes),
    breakMinutes,
    overtimeMinutes: day.overtimeMinutes,
    isOvertime: day.isOvertime,
    isLate: day.lateByMinutes > 0,
    lateByMinutes: day.lateByMinutes,
    isEarlyCheckout: day.earlyByMinutes > 0,
    earlyByMinutes: day.earlyByMinutes,
    isCorrected: false,
    activePercentage: measured > 0 ? Math.round(((day.activeSeconds ?? 0) / measured) * 100) : null,
    activeMinutes: toMinutes(day.activeSeconds),
    idleMinutes: toMinutes(day.idleSeconds),
  };
};

/** 425 → "7h 05m" */
const inWords = (minutes: number) => `${Math.floor(minutes / 60)}h ${String(minutes % 60).padStart(2, '0')}m`;
