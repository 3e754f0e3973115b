import type { TaskAttachmentRow } from '@morvela/contract/tasks';
import { and, eq } from 'drizzle-orm';
import { deleteAsset } from '../assets/assetRecords.ts';
import { inFirm, type Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { notFound } from '../http/refusals.ts';
import { changeTask, refuseIfLocked } from './taskChanges.ts';
import { findAttachments, findTask, lockTask, toAttachmentRow } from './taskRecords.ts';
import { taskAttachments } from './taskTable.ts';

export const listAttachments = (member: Member, taskId: string) =>
  inFirm(member, async tx => {
    await findTask(tx, member, taskId);
    return findAttachments(tx, member, taskId);
  });

export const getAttachment = (member: Member, taskId: string, assetKey: string) =>
  inFirm(member, async tx => {
    const [attachment] = await tx
      .select()
      .from(taskAttachments)
      .where(
        and(
          eq(taskAttachments.firmId, member.firmId),
          eq(taskAttachments.taskId, taskId),
          eq(taskAttachments.assetKey, assetKey),
        ),
      );
    return attachment && toAttachmentRow(member, attachment);
  });

/** Puts a stored file with a task that this person sees. The file itself is there already. */
export const attachToTask = async (
  tx: Tx,
  member: Member,
  taskId: string,
  file: { assetKey: string; fileName: string; fileSize: number },
): Promise<TaskAttachmentRow> => {
  const task = await lockTask(tx, member, taskId);
  refuseIfLocked(task);
  const [attachment] = await tx
    .insert(taskAttachments)
    .values({ ...file, firmId: member.firmId, taskId, uploadedByUserId: member.userId })
    .returning();
  if (!attachment) throw new Error('The file was not attached');
  const newState = { id: attachment.id, fileName: file.fileName };
  await changeTask(tx, member, task, {}, { action: 'ATTACHMENT_ADDED', newState });
  return toAttachmentRow(member, attachment);
};

export const removeAttachment = (member: Member, taskId: string, attachmentId: string) =>
  inFirm(member, async tx => {
    const task = await lockTask(tx, member, taskId);
    refuseIfLocked(task);
    const [removed] = await tx
      .delete(taskAttachments)
      .where(
        and(
          eq(taskAttachments.firmId, member.firmId),
          eq(taskAttachments.taskId, taskId),
          eq(taskAttachments.id, attachmentId),
        ),
      )
      .returning();
    if (!removed) throw notFound('This file is no longer attached.');
    await deleteAsset(tx, member.firmId, removed.assetKey);
    const previousState = { id: removed.id, fileName: removed.fileName };
    await changeTask(tx, member, task, {}, { action: 'ATTACHMENT_REMOVED', previousState });
    return { id: attachmentId };
  });

export const filesOfTasks = {
  see: findTask,
  expect: async (tx: Tx, member: Member, taskId: string) =>
    refuseIfLocked(await findTask(tx, member, taskId)),
  add: attachToTask,
};
