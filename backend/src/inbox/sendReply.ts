import { createHash, randomUUID } from 'node:crypto';
import type { InboxProvider } from '@morvela/contract/integrations';
import { and, eq } from 'drizzle-orm';
import { inFirm, type Tx } from '../database/database.ts';
import { onceForRepeats } from '../http/repeats.ts';
import type { Member } from '../http/member.ts';
import { badRequest, conflict } from '../http/refusals.ts';
import { findInboxMessage } from './findMessage.ts';
import { connectedAccounts, inboxAttachments, type InboxMessageRow, inboxMessages } from './inboxTables.ts';
import { previewOf } from './textOfMail.ts';
import { catchUpWithFailure } from './whatsapp/deliveryFailures.ts';
import { sendByWhatsApp } from './whatsapp/sendByWhatsApp.ts';

export type ReplyFile = { filename: string; mimeType: string; content: Buffer };
type Reply = { messageId: string; body: string; file?: ReplyFile | undefined };

export const sendReply = async (member: Member, reply: Reply) => {
  const { messageId, body, file } = reply;
  if (!body.trim() && !file) throw badRequest('Write a reply first.');
  const hash = file && createHash('sha256').update(file.content).digest('base64');
  await onceForRepeats('inbox-reply', () => send(member, reply))(member, { messageId, body, hash });
};

const send = async (member: Member, { messageId, body, file }: Reply) => {
  const { message, account } = await inFirm(member, async tx => {
    const found = await findInboxMessage(tx, member, messageId);
    return { message: found, account: await findAccountOf(tx, found) };
  });
  const sentId = account.isEmbedded ? randomUUID() : await deliver(message, account.provider, { body, file });
  await inFirm(member, tx => keepReply(tx, member, message, { sentId, from: account.label, body, file }));
  if (account.provider === 'whatsapp') await catchUpWithFailure(member, sentId);
  return null;
};

/** Answers the id that the message has from now on. */
const deliver = (message: InboxMessageRow, provider: InboxProvider, content: Omit<Reply, 'messageId'>) => {
  if (provider === 'whatsapp') return sendByWhatsApp(message, recipientOf(message), content);
  throw conflict('Nothing can be sent from this account at the moment.');
};

const recipientOf = ({ direction, sender, senderAddress, recipients }: InboxMessageRow) =>
  (direction === 'inbound' ? senderAddress : recipients) ?? sender;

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
  { sentId, from, body, file }: { sentId: string; from: string; body: string; file: ReplyFile | undefined },
) => {
  const { firmId, accountId, channel, threadId, subject } = message;
  const id =
    channel === 'whatsapp'
      ? `whatsapp-${sentId}`
      : `${message.id.split('-').slice(0, 6).join('-')}-${sentId}`;
  await tx.insert(inboxMessages).values({
    firmId,
    id,
    channel,
    accountId,
    threadId,
    direction: 'outbound',
    sender: channel === 'whatsapp' ? member.name : from,
    recipients: recipientOf(message),
    subject: subject && (/^re:/i.test(subject) ? subject : `Re: ${subject}`),
    preview: previewOf(body) || file?.filename || '',
    body,
    sentAt: new Date(),
    isUnread: false,
    headerId: `<${sentId}@morvela>`,
    answersHeaderId: message.headerId,
  });
  if (!file) return;
  await tx
    .insert(inboxAttachments)
    .values({ firmId, messageId: id, id: 'file', size: file.content.length, ...file });
};
