import { isOpenTask } from '../tasks/taskTable.ts';
import { and } from 'drizzle-orm';
import type { Member } from '../http/member.ts';
import { visibleTo } from '../tasks/taskRights.ts';

/**
 * The open tasks that somebody's figures are about. The dashboard may be given to people without the task list; then it is
 * about the tasks in which they have a part.
 */
export const isCovered = (member: Member) => {
  const permissions = [...member.permissions, 'tasks:view.assigned'];
  return and(isOpenTask(member), visibleTo({ ...member, permissions }));
};
