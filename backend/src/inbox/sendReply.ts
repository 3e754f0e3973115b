import { createHash, randomUUID } from 'node:crypto';
import { and, asc, eq, lte } from 'drizzle-orm';
import { afterCommit, inFirm, type Tx } from '../database/database.ts';
import { onceForRepeats } from '../http/repeats.ts';
import type { Member } from '../http/member.ts';
import { badRequest, conflict } from '../http/refusals.ts';
import { findInboxMessage } from './findMessage.ts';
import {
  type AccountRow,
  connectedAccounts,
  inboxAttachments,
  type InboxMessageRow,
  inboxMessages,
} from './inboxTables.ts';
import { mailboxChanged } from './mailbox/mailboxChanged.ts';
import { mailIdOf } from './mailbox/importMail.ts';
import { sendFromMailbox } from './mailbox/sendMail.ts';
import { previewOf } from './textOfMail.ts';
import { publishUnreadInbox } from './unreadInbox.ts';
import { catchUpWithFailure } from './whatsapp/deliveryFailures.ts';
import { sendByWhatsApp } from './whatsapp/sendByWhatsApp.ts';

export type ReplyFile = { filename: string; mimeType: string; content: Buffer };
type Reply = {
  messageId: string;
  body: string;
  file?: ReplyFile | undefined;
  requestId?: string | undefined;
};

export const sendReply = async (member: Member, reply: Reply) => {
  const { messageId, body, file, requestId } = reply;
  if (!body.trim() && !file) throw badRequest('Write a reply first.');
  const hash = file && createHash('sha256').update(file.content).digest('base64');
  await onceForRepeats('inbox-reply', () => send(member, reply))(member, {
    messageId,
    body,
    hash,
    requestId,
  });
};

/** It goes out before it is kept, so that nobody reads an answer here that no client has. */
const send = async (member: Member, { messageId, body, file, requestId = randomUUID() }: Reply) => {
  const { message, account } = await inFirm(member, async tx => {
    const found = await findInboxMessage(tx, member, messageId);
    return { message: found, account: await findAccountOf(tx, found) };
  });
  const headerId = `<${requestId}@${account.label.split('@')[1] ?? 'morvela'}>`;
  // The answer to an earlier try may have been lost on its way.
  if (await inFirm(member, tx => isKept(tx, message, headerId))) return null;
  const references = await inFirm(member, tx => findReferences(tx, message));
  const id = await deliver(message, account, { body, file, headerId }, references);
  await inFirm(member, async tx => {
    await keepReply(tx, { message, account, id, headerId, body, file });
    // Colleagues who have the conversation before them should not answer it once more.
    afterCommit(tx, () => void publishUnreadInbox(member.firmId));
  });
  if (account.provider === 'whatsapp') await catchUpWithFailure(member, id.slice(WHATSAPP.length));
  else mailboxChanged(account.id);
  return null;
};

const WHATSAPP = 'whatsapp-';

const MOST_REFERENCES = 30;

/** The conversation so far. Its first mail is what all programs know it by. */
const findReferences = async (tx: Tx, message: InboxMessageRow) => {
  const { firmId, channel, accountId, threadId, sentAt } = message;
  if (channel !== 'email' || !accountId || !threadId) return [];
  const rows = await tx
    .select({ headerId: inboxMessages.headerId })
    .from(inboxMessages)
    .where(
      and(
        eq(inboxMessages.firmId, firmId),
        eq(inboxMessages.accountId, accountId),
        eq(inboxMessages.threadId, threadId),
        lte(inboxMessages.sentAt, sentAt),
      ),
    )
    .orderBy(asc(inboxMessages.sentAt));
  const known = rows.flatMap(({ headerId }) => headerId ?? []);
  return [...known.slice(0, 1), ...known.slice(1).slice(-MOST_REFERENCES)];
};

const isKept = async (tx: Tx, { firmId, threadId }: InboxMessageRow, headerId: string) => {
  const [kept] = await tx
    .select({ id: inboxMessages.id })
    .from(inboxMessages)
    .where(
      and(
        eq(inboxMessages.firmId, firmId),
        eq(inboxMessages.threadId, threadId),
        eq(inboxMessages.headerId, headerId),
      ),
    )
    .limit(1);
  return kept !== undefined;
};

type Content = Pick<Reply, 'body' | 'file'> & { headerId: string };

/** Answers the id that the message has from now on. */
const deliver = async (
  message: InboxMessageRow,
  account: AccountRow,
  { headerId, ...content }: Content,
  references: string[],
) => {
  const to = recipientOf(message);
  if (account.provider === 'whatsapp') {
    const sentId = account.isEmbedded ? randomUUID() : await sendByWhatsApp(message, to, content);
    return WHATSAPP + sentId;
  }
  const { headerId: inReplyTo } = message;
  const subject = answerTo(message.subject);
  const answer = { ...content, messageId: headerId, to, subject, inReplyTo, references };
  if (!account.isEmbedded) await sendFromMailbox(account, answer);
  return mailIdOf(account, 'sent', headerId);
};

const recipientOf = ({ direction, sender, senderAddress, recipients }: InboxMessageRow) =>
  (direction === 'inbound' ? senderAddress : recipients) ?? sender;

const answerTo = (subject: string | null) =>
  (/^re:/i.test(subject ?? '') ? subject : `Re: ${subject ?? ''}`) ?? '';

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

type SentReply = Content & { message: InboxMessageRow; account: AccountRow; id: string };

/** A mailbox may have told of it already. */
const keepReply = async (tx: Tx, sent: SentReply) => {
  const { message, account, id, headerId, body, file } = sent;
  const { firmId, accountId, channel, threadId, subject } = message;
  const [isNew] = await tx
    .insert(inboxMessages)
    .values({
      id,
      headerId,
      firmId,
      channel,
      accountId,
      threadId,
      direction: 'outbound',
      ...(channel === 'whatsapp'
        ? { sender: message.sender, senderAddress: recipientOf(message) }
        : { sender: account.label }),
      recipients: recipientOf(message),
      subject: channel === 'whatsapp' ? null : answerTo(subject),
      preview: previewOf(body) || file?.filename || '',
      body,
      sentAt: new Date(),
      isUnread: false,
      answersHeaderId: message.headerId,
    })
    .onConflictDoNothing()
    .returning({ id: inboxMessages.id });
  if (!isNew || !file) return;
  await tx
    .insert(inboxAttachments)
    .values({ firmId, messageId: id, id: 'file', size: file.content.length, ...file });
};
