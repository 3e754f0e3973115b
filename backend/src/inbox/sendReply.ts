import { createHash, randomUUID } from 'node:crypto';
import { and, eq } from 'drizzle-orm';
import { inFirm, type Tx } from '../database/database.ts';
import { onceForRepeats } from '../http/repeats.ts';
import type { Member } from '../http/member.ts';
import { badRequest, conflict } from '../http/refusals.ts';
import { findInboxMessage } from './findMessage.ts';
import { connectedAccounts, inboxAttachments, type InboxMessageRow, inboxMessages } from './inboxTables.ts';
import { previewOf } from './textOfMail.ts';

export type ReplyFile = { filename: string; mimeType: string; content: Buffer };
type Reply = { messageId: string; body: string; file?: ReplyFile | undefined };

export const sendReply = async (member: Member, reply: Reply) => {
  const { messageId, body, file } = reply;
  if (!body.trim() && !file) throw badRequest('Write a reply first.');
  const hash = file && createHash('sha256').update(file.content).digest('base64');
  await onceForRepeats('inbox-reply', () => send(member, reply))(member, { messageId, body, hash });
};

const send = (member: Member, { messageId, body, file }: Reply) =>
  inFirm(member, async tx => {
    const message = await findInboxMessage(tx, member, messageId);
    const account = await findAccountOf(tx, message);
    if (!account.isEmbedded) throw conflict('Nothing can be sent from this account at the moment.');
    await keepReply(tx, member, message, { from: account.label, body, file });
    return null;
  });

const findAccountOf = async (tx: Tx, { firmId, accountId }: InboxMessageRow) => {
  const [account] = accountId
    ? await tx
        .select()
        .from(connectedAccounts)
        .where(and(eq(connectedAccounts.firmId, firmId), eq(connectedAccounts.id, accountId)))
    : [];
  if (!account)
    throw conflict('The account that this message came to is no longer connected, so nothing can be sent.');
  return account;
};

const keepReply = async (
  tx: Tx,
  member: Member,
  message: InboxMessageRow,
  { from, body, file }: { from: string; body: string; file: ReplyFile | undefined },
) => {
  const { firmId, accountId, channel, threadId, subject } = message;
  const own = randomUUID();
  const id =
    channel === 'whatsapp' ? `whatsapp-${own}` : `${message.id.split('-').slice(0, 6).join('-')}-${own}`;
  await tx.insert(inboxMessages).values({
    firmId,
    id,
    channel,
    accountId,
    threadId,
    direction: 'outbound',
    sender: channel === 'whatsapp' ? member.name : from,
    recipients:
      message.direction === 'inbound' ? (message.senderAddress ?? message.sender) : message.recipients,
    subject: subject && (/^re:/i.test(subject) ? subject : `Re: ${subject}`),
    preview: previewOf(body) || file?.filename || '',
    body,
    sentAt: new Date(),
    isUnread: false,
    headerId: `<${own}@morvela>`,
    answersHeaderId: message.headerId,
  });
  if (!file) return;
  await tx
    .insert(inboxAttachments)
    .values({ firmId, messageId: id, id: 'file', size: file.content.length, ...file });
};
