import type { TaskPeople } from '@morvela/contract/taskRights';
import type { TaskHistoryAction, TaskHistoryState } from '@morvela/contract/tasks';
import { and, eq } from 'drizzle-orm';
import { afterCommit, inFirm, type Tx } from '../database/database.ts';
import { nextNumber } from '../firms/nextNumber.ts';
import type { Member } from '../http/member.ts';
import { conflict } from '../http/refusals.ts';
import { audience, publish } from '../realtime/publish.ts';
import { getTask, lockTask } from './taskRecords.ts';
import { seesTask } from './taskRights.ts';
import { type Task, taskHistory, tasks } from './taskTable.ts';

export type TaskEvent = {
  action: TaskHistoryAction;
  previousState?: TaskHistoryState;
  newState?: TaskHistoryState;
};
export type TaskChanges = Partial<Omit<Task, 'id' | 'firmId' | 'number'>>;

/**
 * Changes a task that this person sees, and answers it as it is then. It is read once the change is safe, so that nobody
 * waits for the reading.
 */
export const workOnTask = async (
  member: Member,
  taskId: string,
  change: (tx: Tx, task: Task) => Promise<unknown>,
) => {
  await inFirm(member, async tx => change(tx, await lockTask(tx, member, taskId)));
  return getTask(member, taskId);
};

/** Changes only what it names, writes the history and, once that is safe, tells everybody who sees the task. */
export const changeTask = async (
  tx: Tx,
  member: Member,
  task: Task,
  changes: TaskChanges,
  ...events: TaskEvent[]
) => {
  await Promise.all([
    Object.keys(changes).length > 0 &&
      tx
        .update(tasks)
        .set(changes)
        .where(and(eq(tasks.firmId, member.firmId), eq(tasks.id, task.id))),
    tx.insert(taskHistory).values(
      events.map(({ action, previousState, newState }) => ({
        firmId: member.firmId,
        taskId: task.id,
        userId: member.userId,
        action,
        previousState,
        newState,
      })),
    ),
  ]);
  announceTask(tx, task, { ...task, ...changes });
};

const whoSeesTask = audience('who-sees-task', (person, states: TaskPeople[]) =>
  states.some(people => seesTask(person, people)),
);

/** Give it the task before and after, so that who has lost sight of it hears of it too. */
export const announceTask = (tx: Tx, ...states: [Task, ...Task[]]) => {
  const [{ id, firmId }] = states;
  const people = states.map(({ assignedToUserId, reportedToUserId, createdByUserId }) => ({
    assignedToUserId,
    reportedToUserId,
    createdByUserId,
  }));
  afterCommit(tx, () => publish(firmId, whoSeesTask(people), { type: 'task-updated', data: { taskId: id } }));
};

export type NewTask = Omit<typeof tasks.$inferInsert, 'id' | 'firmId' | 'number'>;
const ROWS_IN_ONE_STATEMENT = 500;

/** Gives new tasks their numbers. One without an author is made by the system. */
export const insertTasks = async (tx: Tx, firmId: string, rows: NewTask[]) => {
  const number = nextNumber(firmId, 'task');
  const numbered = rows.map(row => Object.assign({}, row, { firmId, number }));
  const created: Task[] = [];
  for (let start = 0; start < numbered.length; start += ROWS_IN_ONE_STATEMENT) {
    const part = numbered.slice(start, start + ROWS_IN_ONE_STATEMENT);
    const inserted = await tx.insert(tasks).values(part).returning();
    await tx.insert(taskHistory).values(
      inserted.map(({ id, createdAt, createdByUserId }) => ({
        firmId,
        taskId: id,
        userId: createdByUserId,
        createdAt,
        action: 'CREATED' as const,
      })),
    );
    created.push(...inserted);
  }
  return created;
};

export const refuseIfLocked = ({ status }: Task) => {
  if (status === 'CLOSED') throw conflict('This task is closed and can no longer be changed.');
  if (status === 'NOT_A_TASK')
    throw conflict('This item is marked as Not a Task. Restore it before you change it.');
};
