import type { TaskDto, TaskStatus } from '@morvela/contract/tasks';
import type { StatusTone } from '@morvela/ui';

/** Where the screens place a task and how they colour it. */
export type TaskViewStatus =
  | 'notStarted'
  | 'inProgress'
  | 'draftReady'
  | 'done'
  | 'caDone'
  | 'closed'
  | 'notATask';

type TaskStatusPill = { intent: StatusTone; label: string };

export const TASK_STATUS: Readonly<Record<TaskViewStatus, TaskStatusPill>> = {
  notStarted: { intent: 'neutral', label: 'Not Started' },
  inProgress: { intent: 'primary', label: 'In Progress' },
  draftReady: { intent: 'primary', label: 'Draft Ready' },
  done: { intent: 'primary', label: 'Done' },
  caDone: { intent: 'cyan', label: 'CA Done' },
  closed: { intent: 'neutral', label: 'Closed' },
  notATask: { intent: 'neutral', label: 'Not a Task' },
};

export const PENDING_REVIEW_STATUS: TaskStatusPill = { intent: 'warning', label: 'Pending Review' };

const VIEW_STATUS: Readonly<Record<string, TaskViewStatus>> = {
  PENDING: 'notStarted',
  IN_PROGRESS: 'inProgress',
  OVERDUE: 'inProgress',
  REVIEW: 'draftReady',
  COMPLETED: 'done',
  CLOSED: 'closed',
  NOT_A_TASK: 'notATask',
};

const SERVER_STATUS: Readonly<Record<TaskViewStatus, TaskStatus>> = {
  notStarted: 'PENDING',
  inProgress: 'IN_PROGRESS',
  draftReady: 'REVIEW',
  done: 'COMPLETED',
  caDone: 'COMPLETED',
  closed: 'CLOSED',
  notATask: 'NOT_A_TASK',
};

export const mapBackendStatus = (status?: string): TaskViewStatus =>
  VIEW_STATUS[status ?? ''] ?? 'notStarted';

export const mapFrontendStatus = (status: TaskViewStatus): TaskStatus => SERVER_STATUS[status] ?? 'PENDING';

const FINISHED: ReadonlySet<TaskViewStatus> = new Set(['done', 'caDone', 'closed', 'notATask']);

/** Nothing is due any more. */
export const isFinished = (status: TaskViewStatus) => FINISHED.has(status);

/** The assignee has asked for the review; a draft that is merely ready waits for nobody. */
export const isPendingReview = (task: Pick<TaskDto, 'status' | 'reviewSubmittedAt'>) =>
  task.status === 'REVIEW' && Boolean(task.reviewSubmittedAt);

export const taskStatusDisplay = (task: { status: TaskViewStatus; isPendingReview: boolean }) =>
  task.isPendingReview ? PENDING_REVIEW_STATUS : TASK_STATUS[task.status];
