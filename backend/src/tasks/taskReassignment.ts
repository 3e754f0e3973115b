import { managesFirm } from '@morvela/contract/permissions';
import { asksForReassignment, isTaskAssignee, resolvesReassignment } from '@morvela/contract/taskRights';
import type { Member } from '../http/member.ts';
import { conflict, forbidden } from '../http/refusals.ts';
import { changeTask, refuseIfLocked, workOnTask } from './taskChanges.ts';
import { findManagingPartners, notifyAboutTask } from './taskNotices.ts';
import type { Task } from './taskTable.ts';

export const requestReassignment = (member: Member, taskId: string, reason: string) =>
  workOnTask(member, taskId, async (tx, task) => {
    refuseIfLocked(task);
    if (!isTaskAssignee(member, task)) throw forbidden('Only the assignee can request a reassignment.');
    if (managesFirm(member)) throw forbidden('You can change the assignee of this task yourself.');
    if (task.status === 'COMPLETED') throw conflict('This task is already completed.');
    if (task.reassignmentRequestedByUserId)
      throw conflict('A reassignment request for this task is already waiting for a decision.');
    const changes = { reassignmentRequestedByUserId: member.userId, reassignmentReason: reason };
    await changeTask(tx, member, task, changes, { action: 'REASSIGNMENT_REQUESTED', newState: { reason } });
    const deciding = [task.createdByUserId, ...(await findManagingPartners(tx, member))];
    await notifyAboutTask(tx, member, task, deciding, {
      type: 'TASK_REASSIGNMENT_REQUESTED',
      title: `${member.name} asks for a task to be reassigned`,
    });
  });

export const rejectReassignment = (member: Member, taskId: string, rejectReason: string | undefined) =>
  workOnTask(member, taskId, async (tx, task) => {
    refuseWithoutRequest(task);
    if (!resolvesReassignment(member, task))
      throw forbidden('Only the task author or a Managing Partner can decline this request.');
    const newState = { rejectReason: rejectReason || undefined };
    await changeTask(tx, member, task, NO_REQUEST, { action: 'REASSIGNMENT_REQUEST_REJECTED', newState });
    await notifyAboutTask(tx, member, task, [task.reassignmentRequestedByUserId], {
      type: 'TASK_REASSIGNMENT_DECLINED',
      title: `${member.name} declined your reassignment request`,
    });
  });

export const cancelReassignment = (member: Member, taskId: string) =>
  workOnTask(member, taskId, async (tx, task) => {
    refuseWithoutRequest(task);
    if (!asksForReassignment(member, task))
      throw forbidden('Only the person who made this request can withdraw it.');
    await changeTask(tx, member, task, NO_REQUEST, { action: 'REASSIGNMENT_REQUEST_CANCELLED' });
  });

export const NO_REQUEST = { reassignmentRequestedByUserId: null, reassignmentReason: null };

const refuseWithoutRequest = (task: Task) => {
  if (!task.reassignmentRequestedByUserId)
    throw conflict('There is no open reassignment request for this task.');
};
