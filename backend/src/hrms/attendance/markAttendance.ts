import type { CheckInBody } from '@morvela/contract/attendance';
import { and, eq, isNull } from 'drizzle-orm';
import { inFirm, type Tx } from '../../database/database.ts';
import { takeTurn } from '../../database/takeTurn.ts';
import type { Member } from '../../http/member.ts';
import { conflict } from '../../http/refusals.ts';
import { type AttendanceDay, attendanceBreaks, attendanceDays } from '../attendanceTables.ts';
import { type Declared, gradeDay } from '../workingDay.ts';
import { type Day, isAtWork, readDay, toToday, whyNoCheckIn } from './attendanceToday.ts';
import { toBreakStatus, totalBreakMinutes } from './breaks.ts';

/** Checking in twice is one check-in: a second click, or a second device, finds the day begun. */
export const checkIn = (member: Member, { declaredStatus }: CheckInBody) =>
  changeDay(member, async (tx, day) => {
    const declared = declaredStatus ?? null;
    if (isAtWork(day.attendance)) return;
    const reason = whyNoCheckIn(day);
    if (reason) throw conflict(reason);
    const times = { checkInAt: day.now, checkOutAt: null, breakMinutes: 0, declared };
    const begun = {
      ...times,
      ...gradeDay(day.schedule, { ...times, leavePart: day.leave?.dayPart }),
      workLocation: placeOf(declared, day.usualLocation),
      isStatusChosen: false,
    };
    await tx
      .insert(attendanceDays)
      .values({ firmId: member.firmId, userId: member.userId, day: day.today, ...begun })
      // HR may have written something down for today before.
      .onConflictDoUpdate({
        target: [attendanceDays.firmId, attendanceDays.day, attendanceDays.userId],
        set: begun,
      });
  });

export const placeOf = (declared: Declared | null, usualLocation: string | null) => {
  if (declared === 'WORK_FROM_HOME') return 'Home';
  return declared === 'FIELD_WORK' ? 'Field' : usualLocation;
};

/** A running break ends at the same moment. */
export const checkOut = (member: Member) =>
  changeDay(member, async (tx, { attendance, schedule, breaks, leave, now }) => {
    if (!attendance?.checkInAt) throw conflict('You have not checked in today.');
    if (attendance.checkOutAt) return;
    await endRunningBreak(tx, attendance, now);
    const ended = { ...attendance, checkOutAt: now, breakMinutes: totalBreakMinutes(breaks, now) };
    const grades = gradeDay(schedule, { ...ended, leavePart: leave?.dayPart });
    await changeAttendance(tx, attendance, {
      ...grades,
      status: attendance.isStatusChosen ? attendance.status : grades.status,
      breakMinutes: ended.breakMinutes,
      checkOutAt: now,
    });
  });

export const startBreak = (member: Member) =>
  changeDay(member, async (tx, { attendance, schedule, breaks, now }) => {
    const { isOnBreak, blockedReason } = toBreakStatus(schedule, breaks, isAtWork(attendance), now);
    if (isOnBreak) return;
    if (!attendance || blockedReason) throw conflict(blockedReason ?? 'Check in before you take a break.');
    await tx
      .insert(attendanceBreaks)
      .values({ firmId: member.firmId, attendanceDayId: attendance.id, startedAt: now });
  });

export const endBreak = (member: Member) =>
  changeDay(member, async (tx, { attendance, breaks, now }) => {
    if (!attendance || !isAtWork(attendance)) return;
    await endRunningBreak(tx, attendance, now);
    await changeAttendance(tx, attendance, { breakMinutes: totalBreakMinutes(breaks, now) });
  });

/** One change of somebody's day after the other. */
export const takeTurnForDays = (tx: Tx, firmId: string, userId: string) =>
  takeTurn(tx, firmId, `attendance:${userId}`);

const changeDay = (member: Member, change: (tx: Tx, day: Day) => Promise<unknown>) =>
  inFirm(member, async tx => {
    await takeTurnForDays(tx, member.firmId, member.userId);
    const before = await readDay(tx, member);
    if (!before.settings.hrmsEnabled) throw conflict('Attendance is turned off for this firm.');
    await keepSettledBreaks(tx, before);
    await change(tx, before);
    return toToday(await readDay(tx, member));
  });

export const endRunningBreak = (tx: Tx, { firmId, id }: AttendanceDay, now: Date) =>
  tx
    .update(attendanceBreaks)
    .set({ endedAt: now })
    .where(
      and(
        eq(attendanceBreaks.firmId, firmId),
        eq(attendanceBreaks.attendanceDayId, id),
        isNull(attendanceBreaks.endedAt),
      ),
    );

/** A break that ended by itself is written down before the next thing happens. */
const keepSettledBreaks = async (tx: Tx, { breaks, attendance, now }: Day) => {
  const settled = breaks.findLast(({ endReason }) => endReason);
  if (!settled || !attendance) return;
  const kept = await tx
    .update(attendanceBreaks)
    .set({ endedAt: settled.endedAt, endReason: settled.endReason })
    .where(
      and(
        eq(attendanceBreaks.firmId, settled.firmId),
        eq(attendanceBreaks.id, settled.id),
        isNull(attendanceBreaks.endedAt),
      ),
    )
    .returning();
  if (kept.length > 0)
    await changeAttendance(tx, attendance, { breakMinutes: totalBreakMinutes(breaks, now) });
};

const changeAttendance = (tx: Tx, { firmId, id }: AttendanceDay, changes: Partial<AttendanceDay>) =>
  tx
    .update(attendanceDays)
    .set(changes)
    .where(and(eq(attendanceDays.firmId, firmId), eq(attendanceDays.id, id)));
