import { and, eq, gte, inArray, lte, notInArray } from 'drizzle-orm';
import type { Tx } from '../../database/database.ts';
import { todayInIndia } from '../../firms/today.ts';
import {
  type LeaveRequestRow,
  type LeaveTypeRow,
  leaveDays,
  leaveRequests,
  leaveTypes,
} from '../leaveTables.ts';
import { employees } from '../staffTables.ts';
import { readCalendar } from '../workforce.ts';
import { countLeaveDays } from './leaveCounting.ts';

/** What takes somebody's days, or will once it is decided. */
export const isTaking = notInArray(leaveRequests.status, ['REJECTED', 'CANCELLED']);

type Asked = Pick<LeaveRequestRow, 'firmId' | 'userId' | 'firstDay' | 'lastDay' | 'dayPart'>;

/** By the schedule that the person has now. */
export const readLeaveDays = async (tx: Tx, asked: Asked, type: LeaveTypeRow) => {
  const [[employee], calendar] = await Promise.all([
    tx
      .select({ scheduleId: employees.workScheduleId })
      .from(employees)
      .where(and(eq(employees.firmId, asked.firmId), eq(employees.userId, asked.userId))),
    readCalendar(tx, asked, asked.firstDay, asked.lastDay),
  ]);
  const schedule = calendar.scheduleOf(employee?.scheduleId ?? null);
  return countLeaveDays(asked, type, schedule, day => Boolean(calendar.holidayOn(day)));
};

/** A new holiday gives people the day back that they asked for before, and one that is taken away costs it. */
export const recountLeaveOn = async (tx: Tx, { firmId }: { firmId: string }, day: string) => {
  if (day < todayInIndia()) return;
  const asked = await tx
    .select({ request: leaveRequests, type: leaveTypes })
    .from(leaveRequests)
    .innerJoin(
      leaveTypes,
      and(eq(leaveTypes.firmId, leaveRequests.firmId), eq(leaveTypes.id, leaveRequests.leaveTypeId)),
    )
    .where(
      and(
        eq(leaveRequests.firmId, firmId),
        isTaking,
        lte(leaveRequests.firstDay, day),
        gte(leaveRequests.lastDay, day),
      ),
    );
  if (asked.length === 0) return;
  const counted = [];
  for (const { request, type } of asked) {
    const { id: leaveRequestId, userId } = request;
    const days = await readLeaveDays(tx, { ...request, firstDay: day, lastDay: day }, type);
    counted.push(...days.map(one => Object.assign(one, { firmId, leaveRequestId, userId })));
  }
  const ids = asked.map(({ request }) => request.id);
  await tx.delete(leaveDays).where(and(eq(leaveDays.day, day), inArray(leaveDays.leaveRequestId, ids)));
  if (counted.length > 0) await tx.insert(leaveDays).values(counted);
};
