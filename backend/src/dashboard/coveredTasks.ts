import { and, eq, inArray } from 'drizzle-orm';
import type { Member } from '../http/member.ts';
import { OPEN_STATUSES } from '../tasks/taskFilters.ts';
import { visibleTo } from '../tasks/taskRights.ts';
import { tasks } from '../tasks/taskTable.ts';

export const isOpenTask = ({ firmId }: Member) =>
  and(eq(tasks.firmId, firmId), inArray(tasks.status, OPEN_STATUSES));

/**
 * The open tasks that somebody's figures are about. The dashboard may be given to people without the task list; then it is
 * about the tasks in which they have a part.
 */
export const isCovered = (member: Member) => {
  const permissions = [...member.permissions, 'tasks:view.assigned'];
  return and(isOpenTask(member), visibleTo({ ...member, permissions }));
};
