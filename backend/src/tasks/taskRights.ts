import { eq, or, type SQL, sql } from 'drizzle-orm';
import { can, canAny, isManagingPartner, type Member } from '../http/member.ts';
import { type Task, tasks } from './taskTable.ts';

/** Whom a task concerns. */
export type People = Pick<Task, 'assignedToUserId' | 'reportedToUserId' | 'createdByUserId'>;

/** Any of these opens the tasks; which ones, `seesTask` says. */
export const VIEW_RIGHTS = ['tasks:view.all', 'tasks:view.assigned'] as const;

export const seesTask = (member: Member, task: People) =>
  can(member, 'tasks:view.all') ||
  (can(member, 'tasks:view.assigned') &&
    (isAssignee(member, task) || isReviewer(member, task) || isAuthor(member, task)));

/** `seesTask` as a condition; undefined for who sees every task of the firm. */
export const visibleTo = (member: Member): SQL | undefined => {
  if (can(member, 'tasks:view.all')) return undefined;
  if (!can(member, 'tasks:view.assigned')) return sql`false`;
  return or(
    eq(tasks.assignedToUserId, member.userId),
    eq(tasks.reportedToUserId, member.userId),
    eq(tasks.createdByUserId, member.userId),
  );
};

/** Who sets, bills or watches over what the tasks earn. */
export const seesFees = (member: Member) =>
  canAny(member, ['tasks:create', 'tasks:update', 'tasks:billing:view', 'invoices:create', 'finances:view']);

export const isAuthor = (member: Member, task: People) => task.createdByUserId === member.userId;
export const isAssignee = (member: Member, task: People) => task.assignedToUserId === member.userId;
const isReviewer = (member: Member, task: People) => task.reportedToUserId === member.userId;

/** Who completes and closes a task. An assignee who is none of these submits it for review. */
export const isCloser = (member: Member, task: People) =>
  isAuthor(member, task) || isReviewer(member, task) || isManagingPartner(member);

export const decidesReview = (member: Member, task: People) =>
  isCloser(member, task) && !isAssignee(member, task);

export const marksNotATask = (member: Member) =>
  isManagingPartner(member) || can(member, 'tasks:mark-not-a-task');

/** Who wants to be relieved of a task withdraws the request, but does not decide it. */
export const asksForReassignment = (
  member: Member,
  task: People & Pick<Task, 'reassignmentRequestedByUserId'>,
) => task.reassignmentRequestedByUserId === member.userId || isAssignee(member, task);

export const resolvesReassignment = (
  member: Member,
  task: People & Pick<Task, 'reassignmentRequestedByUserId'>,
) => (isAuthor(member, task) || isManagingPartner(member)) && !asksForReassignment(member, task);

export const changesAssignee = (member: Member, task: People & Pick<Task, 'reassignmentRequestedByUserId'>) =>
  isManagingPartner(member) ||
  (isAuthor(member, task) && (!task.reassignmentRequestedByUserId || resolvesReassignment(member, task)));

/** What the AI made is not for its author to delete, unless the author had asked the assistant for it. */
export const deletesTask = (member: Member, task: People & Pick<Task, 'isAiGenerated' | 'source'>) =>
  task.isAiGenerated
    ? isManagingPartner(member) || (isAuthor(member, task) && task.source === 'CHAT')
    : isAuthor(member, task);
