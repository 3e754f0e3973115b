import type { TaskSourceLink, TaskSourcePayload } from '@morvela/contract/tasks';
import { and, eq, inArray } from 'drizzle-orm';
import { clientNotices } from '../clients/clientNoticeTable.ts';
import { inFirm, type Tx } from '../database/database.ts';
import { toWrittenDay } from '../firms/today.ts';
import type { Member } from '../http/member.ts';
import { readFileOf } from '../inbox/messageFiles.ts';
import { readMessageOf } from '../inbox/openMessage.ts';
import { findTask, taskNumber } from './taskRecords.ts';
import { visibleTo } from './taskRights.ts';
import { tasks } from './taskTable.ts';

const MESSAGE_KEY = 'message:';
export const messageKey = (messageId: string) => MESSAGE_KEY + messageId;

/** What the task came from. Whoever sees the task may read it, without rights to the inbox or the client. */
export const readSource = async (member: Member, taskId: string): Promise<TaskSourcePayload> => {
  const { sourceRef } = await inFirm(member, tx => findTask(tx, member, taskId));
  if (sourceRef?.messageId) return readMessage(member, sourceRef.messageId);
  const noticeId = sourceRef?.noticeId;
  if (noticeId) return inFirm(member, tx => readNotice(tx, member, noticeId));
  if (sourceRef?.kind === 'CALENDAR') return { kind: 'CALENDAR', fields: sourceRef.fields ?? [] };
  return unavailable('This task was not made from a message, notice or deadline.');
};

const unavailable = (reason: string): TaskSourcePayload => ({ kind: 'UNAVAILABLE', reason });

const readMessage = async (member: Member, messageId: string): Promise<TaskSourcePayload> => {
  const message = await readMessageOf(member, messageId);
  if (!message) return unavailable('The original message is no longer in the inbox.');
  return {
    kind: message.channel === 'whatsapp' ? 'WHATSAPP' : 'EMAIL',
    subject: message.subject ?? '',
    from: message.sender,
    to: message.recipients ?? undefined,
    date: message.sentAt.toISOString(),
    body: message.body,
    isHtml: message.isHtml,
    messageId,
    attachments: message.files.map(({ id, filename, size }) => ({ id, filename, size })),
  };
};

const readNotice = async (tx: Tx, { firmId }: Member, noticeId: string): Promise<TaskSourcePayload> => {
  const [notice] = await tx
    .select()
    .from(clientNotices)
    .where(and(eq(clientNotices.firmId, firmId), eq(clientNotices.id, noticeId)));
  if (!notice) return unavailable('This notice is no longer on file.');
  const fields = [
    { label: 'Reference', value: notice.noticeRef },
    { label: 'Type', value: notice.noticeType },
    { label: 'Subject', value: notice.subject },
    { label: 'Authority', value: notice.authority },
    { label: 'Assessment year', value: notice.assessmentYear },
    { label: 'Financial year', value: notice.financialYear },
    { label: 'Issued on', value: notice.issuedOn && toWrittenDay(notice.issuedOn) },
    { label: 'Response due on', value: notice.responseDueOn && toWrittenDay(notice.responseDueOn) },
    { label: 'Status on the portal', value: notice.portalStatus },
  ];
  return {
    kind: 'NOTICE',
    fields: fields.flatMap(({ label, value }) => (value ? [{ label, value }] : [])),
    noticeRef: notice.noticeRef ?? undefined,
    portalType: notice.portalType,
    documentUrl: notice.pdfUrl ?? undefined,
    portalUrl: notice.documentUrl ?? notice.originalSourceLink ?? undefined,
  };
};

export const readSourceAttachment = async (member: Member, taskId: string, attachmentId: string) => {
  const { sourceRef } = await inFirm(member, tx => findTask(tx, member, taskId));
  return readFileOf(member, sourceRef?.messageId ?? '', attachmentId);
};

/** Which of these inbox messages have become tasks that this person sees. */
export const findSourceLinks = (member: Member, messageIds: string[]) =>
  inFirm(member, async tx => {
    if (messageIds.length === 0) return {};
    const rows = await tx
      .select({ id: tasks.id, number: tasks.number, key: tasks.sourceKey })
      .from(tasks)
      .where(
        and(
          eq(tasks.firmId, member.firmId),
          inArray(tasks.sourceKey, messageIds.map(messageKey)),
          visibleTo(member),
        ),
      );
    return Object.fromEntries(
      rows.map((task): [string, TaskSourceLink] => [
        (task.key ?? '').slice(MESSAGE_KEY.length),
        { taskId: task.id, taskNumber: taskNumber(task) },
      ]),
    );
  });
