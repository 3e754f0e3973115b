import type { MemberWorkQuery } from '@morvela/contract/users';
import { listClients } from '../clients/clientList.ts';
import { can, type Member } from '../http/member.ts';
import { forbidden } from '../http/refusals.ts';
import { listTasks } from '../tasks/taskList.ts';
import { OPEN_STATUSES } from '../tasks/taskTable.ts';

/** Of a colleague's work, people see what they see of the firm's. */
const refuseStranger = (viewer: Member, userId: string) => {
  if (userId !== viewer.userId && !can(viewer, 'users:view'))
    throw forbidden('You may not see what your colleagues work on');
};

/** What is next comes first; of what is done, the latest. */
export const listMemberTasks = (viewer: Member, userId: string, query: MemberWorkQuery) => {
  refuseStranger(viewer, userId);
  const { active, ...page } = query;
  return listTasks(viewer, {
    ...page,
    assignedToUserId: [userId],
    ...(active
      ? { status: OPEN_STATUSES, sortBy: 'dueDate', sortOrder: 'asc' }
      : { status: ['COMPLETED', 'CLOSED'], sortBy: 'dueDate', sortOrder: 'desc' }),
  });
};

export const listMemberClients = (viewer: Member, userId: string, query: MemberWorkQuery) => {
  refuseStranger(viewer, userId);
  return listClients(viewer, { page: query.page, limit: query.limit, assignedToUserId: userId });
};
