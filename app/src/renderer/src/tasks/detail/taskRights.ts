import { PERMISSIONS } from '@morvela/contract/permissions';
import { FIRM_WIDE_ROLE_CODES, type TaskAssigner } from '../../permissions/taskAssigner.ts';
import type { TaskDetail } from '../taskRecords.ts';
import type { TaskViewStatus } from '../taskStatus.ts';

/** The signed-in person, in the role of the active firm. */
export type TaskViewer = TaskAssigner & { has: (permission: string) => boolean };

type People = Pick<TaskDetail, 'isOwner' | 'createdByUserId' | 'assignedToUserId' | 'reportedToUserId'>;

type Owned = Pick<TaskDetail, 'isOwner' | 'createdByUserId'>;
type Deletable = Owned & Pick<TaskDetail, 'isAiGenerated' | 'source'>;

type Judged = People &
  Deletable &
  Pick<TaskDetail, 'status' | 'clientId' | 'isPendingReview' | 'reassignmentRequest'>;

const isSamePerson = (userId: string | null | undefined, other: string | null | undefined) =>
  Boolean(userId) && userId === other;

const isAuthor = (task: Owned, userId: string | undefined) =>
  task.isOwner || isSamePerson(task.createdByUserId, userId);

/** What the AI made is not for its author to delete, unless the author had asked the assistant for it. */
export const canDeleteTask = (
  task: Deletable | undefined,
  me: { userId?: string; managesFirm: boolean },
): boolean => {
  if (!task) return false;
  const isOwn = isAuthor(task, me.userId);
  return task.isAiGenerated ? me.managesFirm || (isOwn && task.source === 'CHAT') : isOwn;
};

/** What one person is to one task, and may therefore do. The backend decides by the same rules. */
export const taskRights = (task: Judged, { userId, roleCode, isSuperAdmin, has }: TaskViewer) => {
  const managesFirm = Boolean(isSuperAdmin || (roleCode && FIRM_WIDE_ROLE_CODES.includes(roleCode)));
  const isTaskAuthor = isAuthor(task, userId);
  const isAssignee = isSamePerson(task.assignedToUserId, userId);
  const isReviewer = isSamePerson(task.reportedToUserId, userId);
  const canClose = task.isOwner || isReviewer || managesFirm;

  const isCompleted = task.status === 'done';
  const isClosed = task.status === 'closed';
  const isNotATask = task.status === 'notATask';
  const isPartner = has(PERMISSIONS.SETTINGS_ROLES_MANAGE);

  const request = task.reassignmentRequest;
  const isReassignmentPending = request?.status === 'PENDING';
  /** Who wants to be relieved of a task withdraws the request, but does not decide it. */
  const asksForReassignment = isSamePerson(request?.requestedByUserId, userId) || isAssignee;

  return {
    managesFirm,
    isTaskAuthor,
    isAssignee,
    canClose,
    /** An assignee who may not complete the task asks for its review. */
    mustSubmitForReview: isAssignee && !canClose,
    canMoveToDone: canClose || isAssignee,
    isPendingReview: task.isPendingReview,
    decidesReview: task.isPendingReview && canClose && !isAssignee,
    hasClient: Boolean(task.clientId),
    isCompleted,
    isClosed,
    isNotATask,
    isLocked: isClosed || isNotATask,
    isFinished: isCompleted || isClosed,
    marksNotATask: managesFirm || has(PERMISSIONS.TASKS_MARK_NOT_A_TASK),
    seesFinance: has(PERMISSIONS.FINANCES_VIEW),
    loadsUsers: has(PERMISSIONS.USERS_VIEW) || has(PERMISSIONS.TASKS_UPDATE) || isPartner,
    isReassignmentPending,
    asksForReassignment,
    resolvesReassignment: (isTaskAuthor || managesFirm) && !asksForReassignment,
    showsReassignmentBanner: isReassignmentPending && (isTaskAuthor || managesFirm || asksForReassignment),
    canDelete: canDeleteTask(task, { userId, managesFirm }),
  };
};

export type TaskRights = ReturnType<typeof taskRights>;

const STATUS_ORDER: readonly TaskViewStatus[] = ['notStarted', 'inProgress', 'draftReady', 'done'];

/** What the status control offers; nothing when this person can't change the status any more. */
export const statusChoices = (rights: TaskRights): TaskViewStatus[] => {
  if (rights.isClosed) return [];
  if (rights.isNotATask) return rights.marksNotATask ? ['notATask', 'notStarted'] : [];
  const offersDone = rights.canMoveToDone || rights.isCompleted;
  return [
    ...STATUS_ORDER.filter(status => status !== 'done' || offersDone),
    ...(rights.marksNotATask ? (['notATask'] as const) : []),
  ];
};
