import { closesTask, marksNotATask } from '@morvela/contract/taskRights';
import type { TaskStatus } from '@morvela/contract/tasks';
import type { Member } from '../http/member.ts';
import { badRequest, conflict, forbidden } from '../http/refusals.ts';
import { changeTask, refuseIfLocked, type TaskChanges, workOnTask } from './taskChanges.ts';
import { NO_REQUEST } from './taskReassignment.ts';
import type { Task } from './taskTable.ts';

export const updateTaskStatus = (
  member: Member,
  taskId: string,
  { status, udinNumber }: { status: TaskStatus; udinNumber?: string },
) =>
  workOnTask(member, taskId, async (tx, task) => {
    if (!hasReached(task, status))
      await changeTask(tx, member, task, statusChange(member, task, status, udinNumber), {
        action: 'STATUS_CHANGED',
        previousState: { status: task.status },
        newState: { status },
      });
  });

/** A second click, or another try after a lost answer, finds the work done. A closed task has been completed, too. */
export const hasReached = (task: Task, status: TaskStatus) =>
  task.status === status || (status === 'COMPLETED' && task.status === 'CLOSED');

const statusChange = (
  member: Member,
  task: Task,
  status: TaskStatus,
  udinNumber: string | undefined,
): TaskChanges => {
  if (status === 'NOT_A_TASK' || task.status === 'NOT_A_TASK') return setAside(member, task, status);
  refuseIfLocked(task);
  if (status === 'COMPLETED') return completion(member, task, udinNumber);
  if (status === 'CLOSED') {
    if (task.status !== 'COMPLETED') throw conflict('Complete the task before closing it.');
    if (!closesTask(member, task))
      throw forbidden('Only the creator, reviewer or a Managing Partner can close this task.');
    // Nobody could decide on an open request any more.
    return { status, closedAt: new Date(), ...NO_REQUEST };
  }
  return { status, reviewSubmittedAt: null };
};

const setAside = (member: Member, task: Task, status: TaskStatus): TaskChanges => {
  if (!marksNotATask(member)) throw forbidden('You do not have permission to mark or restore "Not a Task".');
  if (task.status !== 'NOT_A_TASK') {
    refuseIfLocked(task);
    return { status, closedAt: new Date(), reviewSubmittedAt: null };
  }
  if (status !== 'PENDING')
    throw conflict('An item marked as Not a Task can only be restored to Not Started.');
  return { status, closedAt: null };
};

/** What it takes to complete a task, by the status control or by approving its review. */
export const completion = (member: Member, task: Task, udinNumber: string | undefined): TaskChanges => {
  if (!closesTask(member, task))
    throw forbidden('Only the task creator, reviewer or a partner can mark this task Done.');
  if (!task.clientId) throw badRequest('Assign a client to this task before completing it.');
  if (task.isUdinApplicable && !udinNumber && !task.udinNumber)
    throw badRequest('A UDIN number is required to complete this task.');
  return { status: 'COMPLETED', reviewSubmittedAt: null, ...(udinNumber && { udinNumber }) };
};
