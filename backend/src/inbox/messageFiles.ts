import { and, asc, eq, inArray } from 'drizzle-orm';
import { inFirm, type Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { notFound } from '../http/refusals.ts';
import { findInboxMessage } from './findMessage.ts';
import { inboxAttachments } from './inboxTables.ts';
import { openRemoteFile } from './whatsapp/whatsAppFiles.ts';

/** The files of several messages, without their bytes. */
export const listMessageFiles = (tx: Tx, firmId: string, messageIds: string[]) =>
  tx
    .select({
      messageId: inboxAttachments.messageId,
      id: inboxAttachments.id,
      filename: inboxAttachments.filename,
      mimeType: inboxAttachments.mimeType,
      size: inboxAttachments.size,
    })
    .from(inboxAttachments)
    .where(and(eq(inboxAttachments.firmId, firmId), inArray(inboxAttachments.messageId, messageIds)))
    .orderBy(asc(inboxAttachments.id));

export const readMessageFile = async (member: Member, messageId: string, id: string) => {
  const file = await findMessageFile(member, messageId, id);
  const content = file.remoteId ? await openRemoteFile(member, { messageId, id }) : null;
  return { ...file, content: content ?? file.content };
};

const findMessageFile = (member: Member, messageId: string, id: string) =>
  inFirm(member, async tx => {
    const message = await findInboxMessage(tx, member, messageId);
    const [file] = await tx
      .select()
      .from(inboxAttachments)
      .where(
        and(
          eq(inboxAttachments.firmId, member.firmId),
          eq(inboxAttachments.messageId, message.id),
          eq(inboxAttachments.id, id),
        ),
      );
    if (!file) throw notFound('This file is no longer in the inbox.');
    return file;
  });
