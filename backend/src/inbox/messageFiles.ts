import { and, asc, eq, inArray } from 'drizzle-orm';
import { inFirm, type Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { notFound } from '../http/refusals.ts';
import { findInboxMessage } from './findMessage.ts';
import { inboxAttachments, inboxMessages } from './inboxTables.ts';
import { readMailFile } from './mailbox/readMail.ts';
import { openRemoteFile } from './whatsapp/whatsAppFiles.ts';

export type MessageFile = Awaited<ReturnType<typeof listMessageFiles>>[number];

/** The files of several messages, without their bytes. */
export const listMessageFiles = (tx: Tx, firmId: string, messageIds: string[]) =>
  tx
    .select({
      messageId: inboxAttachments.messageId,
      id: inboxAttachments.id,
      filename: inboxAttachments.filename,
      mimeType: inboxAttachments.mimeType,
      size: inboxAttachments.size,
      contentId: inboxAttachments.contentId,
    })
    .from(inboxAttachments)
    .where(and(eq(inboxAttachments.firmId, firmId), inArray(inboxAttachments.messageId, messageIds)))
    .orderBy(asc(inboxAttachments.id));

export const readMessageFile = async (member: Member, messageId: string, id: string) => {
  await inFirm(member, tx => findInboxMessage(tx, member, messageId));
  return readFileOf(member, messageId, id);
};

/** With its bytes, which may still lie in the mailbox. For who may see the message. */
export const readFileOf = async (firm: { firmId: string }, messageId: string, id: string) => {
  const [found] = await inFirm(firm, tx =>
    tx
      .select({ file: inboxAttachments, message: inboxMessages })
      .from(inboxAttachments)
      .innerJoin(
        inboxMessages,
        and(eq(inboxMessages.firmId, firm.firmId), eq(inboxMessages.id, inboxAttachments.messageId)),
      )
      .where(
        and(
          eq(inboxAttachments.firmId, firm.firmId),
          eq(inboxAttachments.messageId, messageId),
          eq(inboxAttachments.id, id),
        ),
      ),
  );
  if (!found) throw notFound('This file is no longer in the inbox.');
  const { file, message } = found;
  const fetched = file.remoteId ? await openRemoteFile(firm, { messageId, id }) : null;
  const content = fetched ?? file.content;
  if (content) return { ...file, content };
  if (!message.accountId) throw notFound('The account of this message is no longer connected.');
  return { ...file, content: await readMailFile(message.accountId, message, id) };
};
