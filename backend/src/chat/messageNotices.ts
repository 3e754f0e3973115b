import type { ChatMessage } from '@morvela/contract/chat';
import { and, eq } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { notifications } from '../notifications/notificationTable.ts';
import { type Notice, notify } from '../notifications/notify.ts';

const TYPE = 'CHAT_MESSAGE';
const PREVIEW_LENGTH = 200;

/** Where the screens show a thread. */
export const threadPath = (threadId: string) => `/mdm?thread=${threadId}`;

export const isNoticeOf = (threadId: string) =>
  and(eq(notifications.type, TYPE), eq(notifications.linkPath, threadPath(threadId)));

export const messageNotice = (
  senderName: string,
  { threadId, body, attachments = [] }: Pick<ChatMessage, 'threadId' | 'body' | 'attachments'>,
) =>
  ({
    category: 'SYSTEM',
    type: TYPE,
    title: `New message from ${senderName}`,
    body: (body || attachments.map(({ fileName }) => fileName).join(', ')).slice(0, PREVIEW_LENGTH),
    linkPath: threadPath(threadId),
  }) satisfies Notice;

/** A busy conversation keeps one line in the bell: the latest. */
export const notifyOfMessage = async (tx: Tx, sender: Member, recipientId: string, message: ChatMessage) => {
  const isOlder = and(eq(notifications.userId, recipientId), isNoticeOf(message.threadId));
  // Sent at once, so it runs before the new line is there.
  const forgotten = tx.delete(notifications).where(isOlder).execute();
  await Promise.all([
    forgotten,
    notify(tx, sender.firmId, [recipientId], messageNotice(sender.name, message)),
  ]);
};
