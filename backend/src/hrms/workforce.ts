import type { WorkSchedule } from '@morvela/contract/hrms';
import { and, between, eq, getTableColumns, inArray, or, sql } from 'drizzle-orm';
import { columnDefaults } from '../database/columnDefaults.ts';
import type { Tx } from '../database/database.ts';
import { can, type Member } from '../http/member.ts';
import { members } from '../users/userTables.ts';
import { employees, holidays, leaveRequests, workSchedules } from './staffTables.ts';
import { isWorkingDay } from './workingDay.ts';

/** Any of these opens the figures. Whoever sees only a team gets those of the people who report to them. */
export const FIGURE_RIGHTS = [
  'hrms:reports:view',
  'hrms:attendance:view.all',
  'hrms:attendance:view.team',
] as const;

/** The people whose figures these are, as far as they still work here. */
export const isCounted = (member: Member) =>
  and(
    eq(members.firmId, member.firmId),
    eq(members.status, 'ACTIVE'),
    can(member, 'hrms:reports:view') || can(member, 'hrms:attendance:view.all')
      ? undefined
      : or(eq(members.userId, member.userId), eq(members.reportsToUserId, member.userId)),
  );

export const hrRecord = and(eq(employees.firmId, members.firmId), eq(employees.userId, members.userId));

/** Who has no joining day on record counts from the day they were added. */
export const joinedDay = sql<string>`coalesce(${employees.joinedDay}, (${members.createdAt} at time zone 'Asia/Kolkata')::date)`;

/** Leave that somebody asks to cancel holds until that is agreed. */
export const isStanding = ({ firmId }: Member) =>
  and(
    eq(leaveRequests.firmId, firmId),
    inArray(leaveRequests.status, ['APPROVED', 'CANCELLATION_REQUESTED']),
  );

/** Where a firm has set none. */
export const STANDARD_SCHEDULE: WorkSchedule = {
  ...columnDefaults(getTableColumns(workSchedules)),
  id: 'standard',
  isDefault: true,
};

/** When the firm works. */
export const readCalendar = async (tx: Tx, { firmId }: Member, from: string, to: string) => {
  const [schedules, free] = await Promise.all([
    tx.select().from(workSchedules).where(eq(workSchedules.firmId, firmId)),
    tx
      .select({ day: holidays.day })
      .from(holidays)
      .where(
        and(eq(holidays.firmId, firmId), eq(holidays.isOptional, false), between(holidays.day, from, to)),
      ),
  ]);
  const holidaySet = new Set(free.map(({ day }) => day));
  const usual: WorkSchedule = schedules.find(({ isDefault }) => isDefault) ?? STANDARD_SCHEDULE;
  return {
    usual,
    scheduleOf: (id: string | null) => schedules.find(schedule => schedule.id === id) ?? usual,
    isWorkingDay: (day: string, schedule: WorkSchedule) =>
      isWorkingDay(schedule, day) && !holidaySet.has(day),
  };
};
