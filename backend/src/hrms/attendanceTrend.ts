import type { AttendanceTrendPoint } from '@morvela/contract/attendance';
import { and, between, count, eq, gte, isNotNull, lte, not, sql } from 'drizzle-orm';
import { inFirm, type Tx } from '../database/database.ts';
import { addDays } from '../firms/today.ts';
import type { Member } from '../http/member.ts';
import { members } from '../users/userTables.ts';
import { attendanceDays } from './attendanceTables.ts';
import { employees, leaveRequests } from './staffTables.ts';
import { isCounted, hrRecord, isStanding, joinedDay, readCalendar } from './workforce.ts';
import { isDayOver } from './workingDay.ts';

/** One point for each day, also for days on which nothing was recorded. */
export const getAttendanceTrend = (
  member: Member,
  { from, to }: { from: string; to: string },
): Promise<AttendanceTrendPoint[]> =>
  inFirm(member, async tx => {
    const now = new Date();
    const [recorded, leave, joined, calendar] = await Promise.all([
      tx
        .select({
          day: attendanceDays.day,
          active: count(),
          late: sql<number>`count(*) filter (where ${attendanceDays.lateByMinutes} > 0)::int`,
          early: sql<number>`count(*) filter (where ${attendanceDays.earlyByMinutes} > 0)::int`,
        })
        .from(attendanceDays)
        .innerJoin(members, and(eq(members.userId, attendanceDays.userId), isCounted(member)))
        .where(
          and(
            eq(attendanceDays.firmId, member.firmId),
            between(attendanceDays.day, from, to),
            isNotNull(attendanceDays.checkInAt),
          ),
        )
        .groupBy(attendanceDays.day),
      readLeave(tx, member, from, to),
      tx
        .select({ day: joinedDay, people: count() })
        .from(members)
        .leftJoin(employees, hrRecord)
        .where(isCounted(member))
        .groupBy(joinedDay),
      readCalendar(tx, member, from, to),
    ]);
    const recordOf = new Map(recorded.map(record => [record.day, record]));
    const onLeaveOn = new Map(leave.map(({ day, people }) => [day, people]));
    return daysBetween(from, to).map(date => {
      const { active, late, early } = recordOf.get(date) ?? { active: 0, late: 0, early: 0 };
      const headcount = joined.reduce((sum, { day, people }) => (day <= date ? sum + people : sum), 0);
      const onLeave = onLeaveOn.get(date) ?? 0;
      const isWorking = calendar.isWorkingDay(date, calendar.usual);
      const isOver = isDayOver(calendar.usual, date, now);
      return {
        date,
        isWorkingDay: isWorking,
        headcount,
        hasRecord: active > 0,
        active,
        onTime: active - late,
        late,
        early,
        onLeave,
        absent: isWorking && isOver ? Math.max(0, headcount - active - onLeave) : 0,
      };
    });
  });

/** How many are on leave on each day, without those who came in all the same. */
const readLeave = (tx: Tx, member: Member, from: string, to: string) => {
  const leaveDays = sql`generate_series(
    greatest(${leaveRequests.firstDay}, ${from}::date), least(${leaveRequests.lastDay}, ${to}::date), '1 day'
  ) as leave_day`;
  const cameIn = sql`exists (select from ${attendanceDays} where ${and(
    eq(attendanceDays.firmId, member.firmId),
    eq(attendanceDays.userId, leaveRequests.userId),
    sql`${attendanceDays.day} = leave_day::date`,
    isNotNull(attendanceDays.checkInAt),
  )})`;
  return tx
    .select({
      day: sql<string>`leave_day::date`,
      people: sql<number>`count(distinct ${leaveRequests.userId})::int`,
    })
    .from(leaveRequests)
    .innerJoin(members, and(eq(members.userId, leaveRequests.userId), isCounted(member)))
    .innerJoin(leaveDays, not(cameIn))
    .where(and(isStanding(member), lte(leaveRequests.firstDay, to), gte(leaveRequests.lastDay, from)))
    .groupBy(sql`leave_day`);
};

const daysBetween = (from: string, to: string) => {
  const length = (Date.parse(to) - Date.parse(from)) / 86_400_000 + 1;
  return Array.from({ length }, (_day, index) => addDays(from, index));
};
