import { inFirm } from '../database/database.ts';
import { isManagingPartner, type Member } from '../http/member.ts';
import { conflict, forbidden } from '../http/refusals.ts';
import { changeTask, refuseIfLocked, type TaskEvent } from './taskChanges.ts';
import { lockTask, readTask } from './taskRecords.ts';
import { asksForReassignment, isAssignee, resolvesReassignment } from './taskRights.ts';
import type { Task } from './taskTable.ts';

export const requestReassignment = (member: Member, taskId: string, reason: string) =>
  inFirm(member, async tx => {
    const task = await lockTask(tx, member, taskId);
    refuseIfLocked(task);
    if (!isAssignee(member, task)) throw forbidden('Only the assignee can request a reassignment.');
    if (isManagingPartner(member)) throw forbidden('You can change the assignee of this task yourself.');
    if (task.status === 'COMPLETED') throw conflict('This task is already completed.');
    if (task.reassignmentRequestedByUserId)
      throw conflict('A reassignment request for this task is already waiting for a decision.');
    await changeTask(
      tx,
      member,
      task,
      { reassignmentRequestedByUserId: member.userId, reassignmentReason: reason },
      { action: 'REASSIGNMENT_REQUESTED', newState: { reason } },
    );
    return readTask(tx, member, taskId);
  });

export const rejectReassignment = (member: Member, taskId: string, rejectReason: string | undefined) =>
  endRequest(member, taskId, {
    isAllowed: resolvesReassignment,
    refusal: 'Only the task author or a Managing Partner can decline this request.',
    event: { action: 'REASSIGNMENT_REQUEST_REJECTED', newState: { rejectReason: rejectReason || undefined } },
  });

export const cancelReassignment = (member: Member, taskId: string) =>
  endRequest(member, taskId, {
    isAllowed: asksForReassignment,
    refusal: 'Only the person who made this request can withdraw it.',
    event: { action: 'REASSIGNMENT_REQUEST_CANCELLED' },
  });

const endRequest = (
  member: Member,
  taskId: string,
  {
    isAllowed,
    refusal,
    event,
  }: { isAllowed: (member: Member, task: Task) => boolean; refusal: string; event: TaskEvent },
) =>
  inFirm(member, async tx => {
    const task = await lockTask(tx, member, taskId);
    if (!task.reassignmentRequestedByUserId)
      throw conflict('There is no open reassignment request for this task.');
    if (!isAllowed(member, task)) throw forbidden(refusal);
    const noRequest = { reassignmentRequestedByUserId: null, reassignmentReason: null };
    await changeTask(tx, member, task, noRequest, event);
    return readTask(tx, member, taskId);
  });
