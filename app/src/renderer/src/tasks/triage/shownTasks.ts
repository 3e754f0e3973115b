import type { AssigneeMeta } from '../../users/assigneeMeta.ts';
import type { TaskTab } from '../filters/taskFilters.ts';
import type { TriageTask } from '../taskRecords.ts';

type Input = {
  tasks: readonly TriageTask[];
  /** What waits for the person's decision; it comes first. */
  pinned: readonly TriageTask[];
  tab: TaskTab;
  userId?: string;
  resolveAssignee: (userId?: string | null) => AssigneeMeta;
};

const isTask = (task: TriageTask) => task.status !== 'notATask';

/** The rows of a tab, from what the server answered. */
export const shownTasks = ({ tasks, pinned, tab, userId, resolveAssignee }: Input): TriageTask[] => {
  const first = new Map(pinned.filter(isTask).map(task => [task.id, task]));
  const others = tasks.filter(task => !first.has(task.id));
  const isMine = (task: TriageTask) =>
    tab !== 'my-work' ||
    !userId ||
    task.assignedToUserId === userId ||
    task.reassignmentRequest?.status === 'PENDING';
  const withAssignee = (task: TriageTask) =>
    task.assignedUser?.name ? task : { ...task, assignee: resolveAssignee(task.assignedToUserId) };
  return [
    ...first.values(),
    ...others.filter(task => isMine(task) && (tab === 'closed' || isTask(task))),
  ].map(withAssignee);
};
