import { decidesTaskReview, isTaskAssignee } from '@morvela/contract/taskRights';
import type { Member } from '../http/member.ts';
import { badRequest, conflict, forbidden } from '../http/refusals.ts';
import { changeTask, refuseIfLocked, workOnTask } from './taskChanges.ts';
import { addCommentRow, snippetOf } from './taskComments.ts';
import { findManagingPartners, notifyAboutTask } from './taskNotices.ts';
import { completion, hasReached } from './taskStatus.ts';
import type { Task } from './taskTable.ts';

export const submitForReview = (member: Member, taskId: string) =>
  workOnTask(member, taskId, async (tx, task) => {
    if (!isTaskAssignee(member, task)) throw forbidden('Only the assignee can submit this task for review.');
    if (task.reviewSubmittedAt) return;
    refuseIfLocked(task);
    if (task.status === 'COMPLETED') throw conflict('This task is already completed.');
    if (!task.clientId) throw badRequest('Assign a client to this task before submitting it for review.');
    const changes = { status: 'REVIEW', reviewSubmittedAt: new Date() } as const;
    await changeTask(tx, member, task, changes, {
      action: 'REVIEW_SUBMITTED',
      previousState: { status: task.status },
      newState: { status: 'REVIEW' },
    });
    const reviewers = task.reportedToUserId
      ? [task.reportedToUserId]
      : await findManagingPartners(tx, member);
    await notifyAboutTask(tx, member, task, reviewers, {
      type: 'TASK_REVIEW_REQUESTED',
      title: `${member.name} submitted a task for your review`,
    });
  });

export const approveReview = (reviewer: Member, taskId: string, udinNumber: string | undefined) =>
  workOnTask(reviewer, taskId, async (tx, task) => {
    if (hasReached(task, 'COMPLETED')) return;
    refuseUnlessDeciding(reviewer, task);
    await changeTask(tx, reviewer, task, completion(reviewer, task, udinNumber), {
      action: 'REVIEW_APPROVED',
      previousState: { status: task.status },
      newState: { status: 'COMPLETED' },
    });
    await notifyAboutTask(tx, reviewer, task, [task.assignedToUserId], {
      type: 'TASK_REVIEW_APPROVED',
      title: `${reviewer.name} approved your work`,
    });
  });

export const returnForRework = (reviewer: Member, taskId: string, comment: string) =>
  workOnTask(reviewer, taskId, async (tx, task) => {
    refuseUnlessDeciding(reviewer, task);
    await addCommentRow(tx, reviewer, taskId, comment);
    const changes = { status: 'IN_PROGRESS', reviewSubmittedAt: null } as const;
    await changeTask(tx, reviewer, task, changes, {
      action: 'REVIEW_RETURNED',
      previousState: { status: task.status },
      newState: { status: 'IN_PROGRESS', commentSnippet: snippetOf(comment) },
    });
    await notifyAboutTask(tx, reviewer, task, [task.assignedToUserId], {
      type: 'TASK_RETURNED',
      title: `${reviewer.name} returned a task for rework`,
    });
  });

const refuseUnlessDeciding = (reviewer: Member, task: Task) => {
  if (!decidesTaskReview(reviewer, task)) throw forbidden('Only a reviewer can decide on this task.');
  if (!task.reviewSubmittedAt) throw conflict('This task is not waiting for a review.');
};
