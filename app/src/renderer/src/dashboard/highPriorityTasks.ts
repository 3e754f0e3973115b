import type { DashboardHighPriorityRow } from '@morvela/contract/dashboard';
import type { PriorityLevel } from '@morvela/ui';
import { formatDueDate, type TaskDueState } from '../tasks/taskDue.ts';
import { stripLeadEmailPrefix } from '../tasks/taskMappers.ts';
import { mapBackendPriority } from '../tasks/taskPriority.ts';
import type { TriageTask } from '../tasks/taskRecords.ts';
import { type AssigneeMeta, getAssigneeMeta } from '../users/assigneeMeta.ts';
import { isOpen } from './taskKpis.ts';

/** A task that should be looked at first. Its `due` is a day like "Mar 31". */
export type HighPriorityTask = Pick<
  TriageTask,
  'id' | 'title' | 'due' | 'dueState' | 'dueDateLabel' | 'rawDueDate' | 'priority' | 'assignee'
>;

const MAX_HIGH_PRIORITY_ROWS = 10;

const PRIORITY_RANK: Readonly<Record<PriorityLevel, number>> = { critical: 0, high: 1, medium: 2, low: 3 };
const DUE_RANK: Readonly<Record<TaskDueState, number>> = { overdue: 0, soon: 1, upcoming: 2, normal: 3 };

type Urgency = Pick<TriageTask, 'rawDueDate' | 'dueState' | 'priority'>;

const dueTime = ({ rawDueDate }: Urgency) => Date.parse(rawDueDate ?? '') || Infinity;

/** By date, then by priority. Tasks without a readable date come last, the more urgent first. */
const compareDueDates = (a: Urgency, b: Urgency) => {
  const [timeA, timeB] = [dueTime(a), dueTime(b)];
  if (timeA !== timeB) return timeA < timeB ? -1 : 1;
  const byDueState = timeA === Infinity ? DUE_RANK[a.dueState] - DUE_RANK[b.dueState] : 0;
  return byDueState || PRIORITY_RANK[a.priority] - PRIORITY_RANK[b.priority];
};

/** Without what follows the date, like "2d left". */
const dayOf = (due: string) => due.split(' · ', 1)[0] ?? due;

const firstOf = (tasks: HighPriorityTask[]) =>
  tasks.toSorted(compareDueDates).slice(0, MAX_HIGH_PRIORITY_ROWS);

export const toServerHighPriorityTasks = (rows: DashboardHighPriorityRow[]) =>
  firstOf(
    rows.map(({ id, title, priority, dueDate, assignedTo }) => {
      const { due, dueState } = formatDueDate(dueDate);
      return {
        id,
        title: stripLeadEmailPrefix(title),
        due: dayOf(due),
        dueState,
        rawDueDate: dueDate,
        priority: mapBackendPriority(priority),
        assignee: getAssigneeMeta(assignedTo, assignedTo),
      };
    }),
  );

/** Of the loaded tasks. One of low priority belongs here only when its date is near. */
export const toHighPriorityTasks = (
  tasks: TriageTask[],
  resolveAssignee: (userId?: string | null) => AssigneeMeta,
) =>
  firstOf(
    tasks
      .filter(task => isOpen(task) && (task.priority !== 'low' || task.dueState !== 'normal'))
      .map(({ id, title, due, dueState, dueDateLabel, rawDueDate, priority, assignedToUserId }) => ({
        id,
        title,
        due: dayOf(due),
        dueState,
        dueDateLabel,
        rawDueDate,
        priority,
        assignee: resolveAssignee(assignedToUserId),
      })),
  );
