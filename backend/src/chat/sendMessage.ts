import { randomUUID } from 'node:crypto';
import type { ChatMessage, SendMessageBody } from '@morvela/contract/chat';
import { and, eq, ne, sql } from 'drizzle-orm';
import { findClient } from '../clients/clientAccess.ts';
import { afterCommit, inFirm, type Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { badRequest, conflict, notFound } from '../http/refusals.ts';
import { lockUnread } from '../notifications/lockUnread.ts';
import { publish } from '../realtime/publish.ts';
import { members } from '../users/userTables.ts';
import { chatMessages, chatParticipants, chatThreads } from './chatTables.ts';
import { notifyOfMessage } from './messageNotices.ts';

type Recipient = Pick<SendMessageBody, 'recipientId' | 'recipientType'>;

export const sendMessage = (sender: Member, { body, ...recipient }: SendMessageBody) =>
  inFirm(sender, async tx => {
    const { firmId, userId } = sender;
    const people = [userId, recipient.recipientId];
    // They run in this order: the second of two first messages waits, and finds the thread of the other.
    const [, , knownThread] = await Promise.all([
      checkRecipient(tx, sender, recipient),
      lockUnread(tx, firmId, people),
      findThread(tx, sender, recipient),
    ]);
    const threadId = knownThread ?? (await startThread(tx, sender, recipient));
    const createdAt = new Date();
    const message = {
      id: randomUUID(),
      threadId,
      senderId: userId,
      body,
      createdAt: createdAt.toISOString(),
    };
    afterCommit(tx, () => publish(firmId, people, { type: 'new-message', data: message }));
    await Promise.all([
      tx
        .insert(chatMessages)
        .values({ id: message.id, firmId, threadId, senderUserId: userId, body, createdAt }),
      tx.update(chatThreads).set({ updatedAt: createdAt }).where(eq(chatThreads.id, threadId)),
      tx
        .update(chatParticipants)
        .set({ unreadCount: sql`${chatParticipants.unreadCount} + 1` })
        .where(and(eq(chatParticipants.threadId, threadId), ne(chatParticipants.userId, userId))),
      recipient.recipientType === 'staff' && notifyOfMessage(tx, sender, recipient.recipientId, message),
    ]);
    return message satisfies ChatMessage;
  });

const checkRecipient = async (tx: Tx, sender: Member, { recipientId, recipientType }: Recipient) => {
  if (recipientType === 'client') {
    await findClient(tx, sender, recipientId);
    return;
  }
  if (recipientId === sender.userId) throw badRequest('You cannot write to yourself.');
  const [colleague] = await tx
    .select({ status: members.status })
    .from(members)
    .where(and(eq(members.firmId, sender.firmId), eq(members.userId, recipientId)));
  if (!colleague) throw notFound('This person does not work in your firm.');
  if (colleague.status !== 'ACTIVE')
    throw conflict('This person has been deactivated and cannot get messages.', 'USER_INACTIVE');
};

const findThread = async (tx: Tx, { firmId, userId }: Member, { recipientId, recipientType }: Recipient) => {
  const otherEnd = recipientType === 'client' ? chatParticipants.clientId : chatParticipants.otherUserId;
  const [known] = await tx
    .select({ threadId: chatParticipants.threadId })
    .from(chatParticipants)
    .where(
      and(
        eq(chatParticipants.firmId, firmId),
        eq(chatParticipants.userId, userId),
        eq(otherEnd, recipientId),
      ),
    );
  return known?.threadId;
};

const startThread = async (tx: Tx, { firmId, userId }: Member, { recipientId, recipientType }: Recipient) => {
  const threadId = randomUUID();
  const inThread = { firmId, threadId };
  await tx.insert(chatThreads).values({ id: threadId, firmId });
  await tx.insert(chatParticipants).values(
    recipientType === 'client'
      ? [{ ...inThread, userId, clientId: recipientId }]
      : [
          { ...inThread, userId, otherUserId: recipientId },
          { ...inThread, userId: recipientId, otherUserId: userId },
        ],
  );
  return threadId;
};
