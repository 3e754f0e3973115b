import type {
  EmailThreadMessage,
  InboxMessageBody,
  SentReply,
  WhatsAppThreadMessage,
} from '@morvela/contract/inbox';
import { and, asc, eq } from 'drizzle-orm';
import { inFirm, type Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { findInboxMessage } from './findMessage.ts';
import { type InboxMessageRow, inboxMessages } from './inboxTables.ts';
import { listMessageFiles } from './messageFiles.ts';
import { textOfMail } from './textOfMail.ts';

/** A mail by itself; of WhatsApp the whole conversation. */
export const openMessage = (member: Member, id: string): Promise<InboxMessageBody> =>
  inFirm(member, async tx => {
    const message = await findInboxMessage(tx, member, id);
    const opened = {
      id,
      from: addressLine(message),
      to: message.recipients ?? '',
      date: message.sentAt.toISOString(),
      subject: message.subject ?? '',
      body: message.body,
      isHtml: message.isHtml,
      isIgnored: message.isIgnored,
    };
    if (message.channel === 'whatsapp')
      return { ...opened, attachments: [], threadMessages: await readConversation(tx, message) };
    const files = await listMessageFiles(tx, member.firmId, [id]);
    const attachments = files.map(({ id: fileId, filename, size }) => ({ id: fileId, filename, size }));
    return { ...opened, attachments };
  });

/** The words of a single message, whatever it is made of. */
export const readMessageText = (member: Member, id: string) =>
  inFirm(member, async tx => {
    const message = await findInboxMessage(tx, member, id);
    return { message, text: message.isHtml ? textOfMail(message.body) : message.body };
  });

/** "Asha Rao <asha@rao.example>", or whichever of the two is known. A name can't pass for an address. */
const addressLine = ({ sender, senderAddress }: InboxMessageRow) =>
  senderAddress && senderAddress !== sender ? `${sender.replaceAll(/[<>]/g, '')} <${senderAddress}>` : sender;

const isInThread = ({ firmId, channel, accountId, threadId }: InboxMessageRow) =>
  and(
    eq(inboxMessages.firmId, firmId),
    eq(inboxMessages.channel, channel),
    eq(inboxMessages.threadId, threadId),
    accountId ? eq(inboxMessages.accountId, accountId) : undefined,
  );

/** Oldest first. A message without a thread stands alone. */
const readThread = (tx: Tx, message: InboxMessageRow) =>
  message.threadId
    ? tx
        .select()
        .from(inboxMessages)
        .where(isInThread(message))
        .orderBy(asc(inboxMessages.sentAt), asc(inboxMessages.id))
    : [message];

const readConversation = async (tx: Tx, message: InboxMessageRow): Promise<WhatsAppThreadMessage[]> => {
  const thread = await readThread(tx, message);
  const files = await listMessageFiles(
    tx,
    message.firmId,
    thread.map(({ id }) => id),
  );
  const filesOf = Map.groupBy(files, ({ messageId }) => messageId);
  return thread.map(({ id, direction, body, sender, sentAt, failure }) => ({
    id,
    direction,
    body,
    sender,
    time: sentAt.toISOString(),
    media:
      filesOf.get(id)?.map(({ id: mediaId, filename, mimeType }) => ({ mediaId, filename, mimeType })) ?? [],
    failure,
  }));
};

export const readEmailThread = (member: Member, id: string): Promise<EmailThreadMessage[]> =>
  inFirm(member, async tx => {
    const message = await findInboxMessage(tx, member, id);
    if (message.channel !== 'email') return [];
    const thread = await readThread(tx, message);
    return thread.map(mail => ({
      id: mail.id,
      from: addressLine(mail),
      to: mail.recipients ?? '',
      date: mail.sentAt.toISOString(),
      body: mail.isHtml ? textOfMail(mail.body) : mail.body,
      isCurrent: mail.id === id,
      isOwn: mail.direction === 'outbound',
    }));
  });

/** What the firm answered to this very message. */
export const listSentReplies = (member: Member, id: string): Promise<SentReply[]> =>
  inFirm(member, async tx => {
    const message = await findInboxMessage(tx, member, id);
    if (!message.headerId) return [];
    const replies = await tx
      .select()
      .from(inboxMessages)
      .where(
        and(
          isInThread(message),
          eq(inboxMessages.direction, 'outbound'),
          eq(inboxMessages.answersHeaderId, message.headerId),
        ),
      )
      .orderBy(asc(inboxMessages.sentAt));
    return replies.map(reply => ({ id: reply.id, body: reply.body, time: reply.sentAt.toISOString() }));
  });
