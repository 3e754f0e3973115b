import { hasPermission, managesFirm, type Permission, PERMISSIONS } from '@morvela/contract/permissions';
import {
  asksForReassignment,
  closesTask,
  deletesTask,
  decidesTaskReview,
  isTaskAssignee,
  isTaskAuthor,
  marksNotATask,
  resolvesReassignment,
  type TaskAssigner,
} from '@morvela/contract/taskRights';
import type { TaskDetail } from '../taskRecords.ts';
import type { TaskViewStatus } from '../taskStatus.ts';

/** The signed-in person, in the role of the active firm. */
export type TaskViewer = TaskAssigner & { permissions: readonly string[] };

type Judged = Pick<
  TaskDetail,
  | 'isOwner'
  | 'createdByUserId'
  | 'assignedToUserId'
  | 'reportedToUserId'
  | 'isAiGenerated'
  | 'source'
  | 'status'
  | 'clientId'
  | 'isPendingReview'
  | 'reassignmentRequest'
>;

/** What one person is to one task, and may therefore do. */
export const taskRights = (detail: Judged, person: TaskViewer) => {
  const { status, reassignmentRequest: request } = detail;
  const has = (permission: Permission) => hasPermission(person.permissions, permission);
  const task = {
    ...detail,
    createdByUserId: detail.isOwner ? person.userId : detail.createdByUserId,
    reassignmentRequestedByUserId: request?.requestedByUserId,
  };
  const isAuthor = isTaskAuthor(person, task);
  const isAssignee = isTaskAssignee(person, task);
  const canClose = closesTask(person, task);
  const isClosed = status === 'closed';
  const isNotATask = status === 'notATask';
  const isLocked = isClosed || isNotATask;
  const changesTasks = has(PERMISSIONS.TASKS_UPDATE);
  const isReassignmentPending = request?.status === 'PENDING';
  const asks = asksForReassignment(person, task);

  return {
    managesFirm: managesFirm(person),
    isTaskAuthor: isAuthor,
    isAssignee,
    canClose,
    /** An assignee who may not complete the task asks for its review. */
    mustSubmitForReview: isAssignee && !canClose,
    canMoveToDone: canClose || isAssignee,
    isPendingReview: task.isPendingReview,
    decidesReview: task.isPendingReview && decidesTaskReview(person, task),
    hasClient: Boolean(task.clientId),
    isCompleted: status === 'done',
    isClosed,
    isNotATask,
    isLocked,
    changesTasks,
    canEdit: changesTasks && !isLocked,
    isFinished: status === 'done' || isClosed,
    marksNotATask: marksNotATask(person),
    seesFinance: has(PERMISSIONS.FINANCES_VIEW),
    loadsUsers: [PERMISSIONS.USERS_VIEW, PERMISSIONS.TASKS_UPDATE, PERMISSIONS.SETTINGS_ROLES_MANAGE].some(
      has,
    ),
    isReassignmentPending,
    asksForReassignment: asks,
    resolvesReassignment: resolvesReassignment(person, task),
    showsReassignmentBanner: isReassignmentPending && (isAuthor || managesFirm(person) || asks),
    canDelete: deletesTask(person, task),
  };
};

export type TaskRights = ReturnType<typeof taskRights>;

const STATUS_ORDER: readonly TaskViewStatus[] = ['notStarted', 'inProgress', 'draftReady', 'done'];

/** What the status control offers; nothing when this person can't change the status any more. */
export const statusChoices = (rights: TaskRights): TaskViewStatus[] => {
  if (rights.isClosed || !rights.changesTasks) return [];
  if (rights.isNotATask) return rights.marksNotATask ? ['notATask', 'notStarted'] : [];
  const offersDone = rights.canMoveToDone || rights.isCompleted;
  return [
    ...STATUS_ORDER.filter(status => status !== 'done' || offersDone),
    ...(rights.marksNotATask ? (['notATask'] as const) : []),
  ];
};
