import { MOST_CALENDAR_TASKS, type TaskCalendarMeta, type TaskCalendarQuery } from '@morvela/contract/tasks';
import { and, between, count, eq, sql } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { matching } from './taskFilters.ts';
import { selectListedTasks, toTaskDto } from './taskRecords.ts';
import { tasks, UNLOCKED_STATUSES } from './taskTable.ts';

/** Every real task of these days, closed or not, unless statuses were chosen. */
export const listCalendar = (member: Member, query: TaskCalendarQuery) =>
  inFirm(member, async tx => {
    const { dueFrom, dueTo, onePerDay, ...filter } = query;
    const status = filter.status.length > 0 ? filter.status : [...UNLOCKED_STATUSES, 'CLOSED' as const];
    const where = and(matching(member, { ...filter, status }), between(tasks.dueDay, dueFrom, dueTo));
    const numbers = onePerDay
      ? sql`select distinct on (${tasks.dueDay}) ${tasks.number} from ${tasks} where ${where}
          order by ${tasks.dueDay}, ${tasks.number}`
      : sql`select ${tasks.number} from ${tasks} where ${where}
          order by ${tasks.dueDay}, ${tasks.number} limit ${MOST_CALENDAR_TASKS}`;
    const rows = await selectListedTasks(tx)
      .where(and(eq(tasks.firmId, member.firmId), sql`${tasks.number} = any(array(${numbers}))`))
      .orderBy(tasks.dueDay, tasks.number);
    const isWhole = onePerDay || rows.length < MOST_CALENDAR_TASKS;
    const [counted] = isWhole ? [] : await tx.select({ total: count() }).from(tasks).where(where);
    const meta: TaskCalendarMeta = { total: counted?.total ?? rows.length };
    return { data: rows.map(row => toTaskDto(member, row)), meta };
  });
