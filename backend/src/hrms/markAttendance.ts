import type { CheckInBody } from '@morvela/contract/attendance';
import { and, eq, isNull } from 'drizzle-orm';
import { inFirm, type Tx } from '../database/database.ts';
import { takeTurn } from '../database/takeTurn.ts';
import type { Member } from '../http/member.ts';
import { conflict } from '../http/refusals.ts';
import { type AttendanceDay, attendanceBreaks, attendanceDays } from './attendanceTables.ts';
import { type Day, isAtWork, readDay, toToday, whyNoCheckIn } from './attendanceToday.ts';
import { toBreakStatus, totalBreakMinutes } from './breaks.ts';
import { gradeCheckIn, gradeCheckOut } from './workingDay.ts';

/** Checking in twice is one check-in: a second click, or a second device, finds the day begun. */
export const checkIn = (member: Member, { declaredStatus }: CheckInBody) =>
  changeDay(member, async (tx, day) => {
    if (isAtWork(day.attendance)) return;
    const reason = whyNoCheckIn(day);
    if (reason) throw conflict(reason);
    const begun = { checkInAt: day.now, ...gradeCheckIn(day.schedule, day.now, declaredStatus) };
    await tx
      .insert(attendanceDays)
      .values({ firmId: member.firmId, userId: member.userId, day: day.today, ...begun })
      // HR may have written something down for today before.
      .onConflictDoUpdate({
        target: [attendanceDays.firmId, attendanceDays.day, attendanceDays.userId],
        set: begun,
      });
  });

/** A running break ends at the same moment. */
export const checkOut = (member: Member) =>
  changeDay(member, async (tx, { attendance, schedule, breaks, now }) => {
    if (!attendance?.checkInAt) throw conflict('You have not checked in today.');
    if (attendance.checkOutAt) return;
    await endRunningBreak(tx, attendance, now);
    const begun = {
      checkInAt: attendance.checkInAt,
      status: attendance.status,
      breakMinutes: totalBreakMinutes(breaks, now),
    };
    const grades = gradeCheckOut(schedule, begun, now);
    await changeAttendance(tx, attendance, {
      ...grades,
      breakMinutes: begun.breakMinutes,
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

const changeDay = (member: Member, change: (tx: Tx, day: Day) => Promise<unknown>) =>
  inFirm(member, async tx => {
    await takeTurn(tx, member.firmId, `attendance:${member.userId}`);
    const before = await readDay(tx, member);
    if (!before.settings.hrmsEnabled) throw conflict('Attendance is turned off for this firm.');
    await keepSettledBreaks(tx, before);
    await change(tx, before);
    return toToday(await readDay(tx, member));
  });

const endRunningBreak = (tx: Tx, { firmId, id }: AttendanceDay, now: Date) =>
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
const keepSettledBreaks = async (tx: Tx, { breaks }: Day) => {
  const settled = breaks.findLast(({ endReason }) => endReason);
  if (settled)
    await tx
      .update(attendanceBreaks)
      .set({ endedAt: settled.endedAt, endReason: settled.endReason })
      .where(
        and(
          eq(attendanceBreaks.firmId, settled.firmId),
          eq(attendanceBreaks.id, settled.id),
          isNull(attendanceBreaks.endedAt),
        ),
      );
};

const changeAttendance = (tx: Tx, { firmId, id }: AttendanceDay, changes: Partial<AttendanceDay>) =>
  tx
    .update(attendanceDays)
    .set(changes)
    .where(and(eq(attendanceDays.firmId, firmId), eq(attendanceDays.id, id)));
