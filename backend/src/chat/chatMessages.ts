import type { MessagesQuery } from '@morvela/contract/chat';
import { and, desc, eq, gt, sql } from 'drizzle-orm';
import { afterCommit, inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { notFound } from '../http/refusals.ts';
import { readNotifications } from '../notifications/notifications.ts';
import { publish } from '../realtime/publish.ts';
import { chatMessages, chatParticipants } from './chatTables.ts';
import { findOwnThread, toChatMessage } from './chatThreads.ts';
import { isNoticeOf } from './messageNotices.ts';

/** A thread's messages, the newest first. */
export const listMessages = (member: Member, threadId: string, { limit, cursor }: MessagesQuery) =>
  inFirm(member, async tx => {
    const { clientId } = await findOwnThread(tx, member, threadId);
    const isOlder =
      cursor &&
      sql`(${chatMessages.createdAt}, ${chatMessages.id}) <
        (select created_at, id from chat_messages where id = ${cursor} and thread_id = ${threadId})`;
    const rows = await tx
      .select()
      .from(chatMessages)
      .where(and(eq(chatMessages.threadId, threadId), isOlder || undefined))
      .orderBy(desc(chatMessages.createdAt), desc(chatMessages.id))
      .limit(limit);
    return rows.map(row => toChatMessage(member, row, clientId));
  });

/** One message of a conversation of one's own, with addresses of its files that have just been signed. */
export const readMessage = (member: Member, messageId: string) =>
  inFirm(member, async tx => {
    const [message] = await tx.select().from(chatMessages).where(eq(chatMessages.id, messageId));
    if (!message) throw notFound('This message does not exist.');
    const { clientId } = await findOwnThread(tx, member, message.threadId);
    return toChatMessage(member, message, clientId);
  });

export const markThreadRead = (member: Member, threadId: string) =>
  inFirm(member, async tx => {
    await findOwnThread(tx, member, threadId);
    await readNotifications(tx, member, isNoticeOf(threadId));
    const read = await tx
      .update(chatParticipants)
      .set({ unreadCount: 0 })
      .where(
        and(
          eq(chatParticipants.threadId, threadId),
          eq(chatParticipants.userId, member.userId),
          gt(chatParticipants.unreadCount, 0),
        ),
      )
      .returning({ threadId: chatParticipants.threadId });
    // The person's other devices count it, too.
    if (read.length > 0)
      afterCommit(tx, () =>
        publish(member.firmId, [member.userId], { type: 'thread-read', data: { threadId } }),
      );
  });
