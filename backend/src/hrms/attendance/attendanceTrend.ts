import type { AttendanceTrendPoint } from '@morvela/contract/attendance';
import { daysBetween } from '@morvela/contract/dayKeys';
import type { DaysQuery } from '@morvela/contract/query';
import { and, between, count, eq, notInArray, sql } from 'drizzle-orm';
import { inFirm, type Tx } from '../../database/database.ts';
import type { Member } from '../../http/member.ts';
import { members } from '../../users/userTables.ts';
import { attendanceDays } from '../attendanceTables.ts';
import { leaveDays, leaveRequests } from '../leaveTables.ts';
import { employees } from '../staffTables.ts';
import { hrRecord, isFigured, isStanding, joinedDay, readCalendar } from '../workforce.ts';
import { isDayOver } from '../workingDay.ts';

const NOBODY = { active: 0, late: 0, early: 0 };

/** One point for each day, also for days on which nothing was recorded. People count by their own schedules. */
export const getAttendanceTrend = (
  member: Member,
  { from, to }: DaysQuery,
): Promise<AttendanceTrendPoint[]> =>
  inFirm(member, async tx => {
    const now = new Date();
    const [recorded, leave, people, calendar] = await Promise.all([
      readAtWork(tx, member, from, to),
      readOnLeave(tx, member, from, to),
      readPeople(tx, member),
      readCalendar(tx, member, from, to),
    ]);
    const atWorkOn = Map.groupBy(recorded, ({ day }) => day);
    const onLeaveOn = Map.groupBy(leave, ({ day }) => day);
    return daysBetween(from, to).map(date => {
      const atWork = atWorkOn.get(date) ?? [];
      const away = onLeaveOn.get(date) ?? [];
      const here = people.filter(
        ({ joined, exited, isActive }) => joined <= date && (exited ? date <= exited : isActive),
      );
      const { active, late, early } = atWork.reduce(
        (sum, one) => ({
          active: sum.active + one.active,
          late: sum.late + one.late,
          early: sum.early + one.early,
        }),
        NOBODY,
      );
      const absentBySchedule = [...Map.groupBy(here, ({ scheduleId }) => scheduleId)].map(([id, group]) => {
        const schedule = calendar.scheduleOf(id);
        if (!calendar.isWorkingDay(date, schedule) || !isDayOver(schedule, date, now)) return 0;
        const isTheirs = (one: { scheduleId: string | null }) => one.scheduleId === id;
        const came = atWork.filter(isTheirs).reduce((sum, one) => sum + one.active, 0);
        return Math.max(0, sumOf(group) - came - sumOf(away.filter(isTheirs)));
      });
      return {
        date,
        isWorkingDay: calendar.isWorkingDay(date, calendar.usual),
        headcount: sumOf(here),
        hasRecord: active > 0,
        active,
        onTime: active - late,
        late,
        early,
        onLeave: sumOf(away),
        absent: absentBySchedule.reduce((sum, one) => sum + one, 0),
      };
    });
  });

const sumOf = (groups: { people: number }[]) => groups.reduce((sum, one) => sum + one.people, 0);

const isOfMember = and(eq(members.firmId, attendanceDays.firmId), eq(members.userId, attendanceDays.userId));

const readAtWork = (tx: Tx, member: Member, from: string, to: string) =>
  tx
    .select({
      day: attendanceDays.day,
      scheduleId: employees.workScheduleId,
      active: count(),
      late: sql<number>`count(*) filter (where ${attendanceDays.lateByMinutes} > 0)::int`,
      early: sql<number>`count(*) filter (where ${attendanceDays.earlyByMinutes} > 0)::int`,
    })
    .from(attendanceDays)
    .innerJoin(members, isOfMember)
    .leftJoin(employees, hrRecord)
    .where(
      and(
        eq(attendanceDays.firmId, member.firmId),
        between(attendanceDays.day, from, to),
        notInArray(attendanceDays.status, ['ABSENT', 'LEAVE', 'HOLIDAY', 'WEEKLY_OFF']),
        isFigured(member),
      ),
    )
    .groupBy(attendanceDays.day, employees.workScheduleId);

/** Who joined and left when, by schedule. */
const readPeople = async (tx: Tx, member: Member) => {
  const isActive = sql<boolean>`${members.status} = 'ACTIVE'`;
  return tx
    .select({
      joined: joinedDay,
      exited: employees.exitedDay,
      isActive,
      scheduleId: employees.workScheduleId,
      people: count(),
    })
    .from(members)
    .leftJoin(employees, hrRecord)
    .where(and(eq(members.firmId, member.firmId), isFigured(member)))
    .groupBy(joinedDay, employees.exitedDay, isActive, employees.workScheduleId);
};

/** How many are on leave on each day, without those who came in all the same. */
const readOnLeave = (tx: Tx, member: Member, from: string, to: string) =>
  tx
    .select({
      day: leaveDays.day,
      scheduleId: employees.workScheduleId,
      people: sql<number>`count(distinct ${leaveDays.userId})::int`,
    })
    .from(leaveDays)
    .innerJoin(
      leaveRequests,
      and(eq(leaveRequests.firmId, leaveDays.firmId), eq(leaveRequests.id, leaveDays.leaveRequestId)),
    )
    .innerJoin(members, and(eq(members.firmId, leaveDays.firmId), eq(members.userId, leaveDays.userId)))
    .leftJoin(employees, hrRecord)
    .where(
      and(
        eq(leaveDays.firmId, member.firmId),
        between(leaveDays.day, from, to),
        isStanding(member),
        isFigured(member),
        sql`not exists (select from attendance_days a where a.firm_id = ${leaveDays.firmId}
          and a.user_id = ${leaveDays.userId} and a.day = ${leaveDays.day}
          and (a.status <> 'ABSENT' or a.is_status_chosen))`,
      ),
    )
    .groupBy(leaveDays.day, employees.workScheduleId);
