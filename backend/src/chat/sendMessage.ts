import type { SendMessageBody } from '@morvela/contract/chat';
import { and, eq, ne, sql } from 'drizzle-orm';
import { findClient } from '../clients/clientAccess.ts';
import { afterCommit, inFirm, type Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { badRequest, conflict, notFound } from '../http/refusals.ts';
import { takeTurns } from '../notifications/takeTurns.ts';
import { publish } from '../realtime/publish.ts';
import { members } from '../users/userTables.ts';
import { chatMessages, chatParticipants, chatThreads } from './chatTables.ts';
import { toChatMessage } from './chatThreads.ts';
import { notifyOfMessage } from './messageNotices.ts';

export const sendMessage = (sender: Member, { recipientId, recipientType, body }: SendMessageBody) =>
  inFirm(sender, async tx => {
    const { firmId, userId } = sender;
    const isClient = recipientType === 'client';
    if (isClient) await findClient(tx, sender, recipientId);
    else await checkColleague(tx, sender, recipientId);
    // Two first messages of the same moment belong in one thread.
    await takeTurns(tx, firmId, [userId, recipientId]);
    const threadId = await findOrStartThread(tx, sender, recipientId, isClient);

    const createdAt = new Date();
    const [row] = await tx
      .insert(chatMessages)
      .values({ firmId, threadId, senderUserId: userId, body, createdAt })
      .returning();
    if (!row) throw new Error('The message was not stored');
    await tx.update(chatThreads).set({ updatedAt: createdAt }).where(eq(chatThreads.id, threadId));
    await tx
      .update(chatParticipants)
      .set({ unreadCount: sql`${chatParticipants.unreadCount} + 1` })
      .where(and(eq(chatParticipants.threadId, threadId), ne(chatParticipants.userId, userId)));

    const message = toChatMessage(row);
    afterCommit(tx, () => publish(firmId, [userId, recipientId], { type: 'new-message', data: message }));
    if (!isClient) await notifyOfMessage(tx, sender, recipientId, message);
    return message;
  });

const checkColleague = async (tx: Tx, sender: Member, userId: string) => {
  if (userId === sender.userId) throw badRequest('You cannot write to yourself.');
  const [colleague] = await tx
    .select({ status: members.status })
    .from(members)
    .where(and(eq(members.firmId, sender.firmId), eq(members.userId, userId)));
  if (!colleague) throw notFound('This person does not work in your firm.');
  if (colleague.status !== 'ACTIVE')
    throw conflict('This person has been deactivated and cannot get messages.', 'USER_INACTIVE');
};

const findOrStartThread = async (tx: Tx, sender: Member, recipientId: string, isClient: boolean) => {
  const { firmId, userId } = sender;
  const otherEnd = isClient ? { clientId: recipientId } : { otherUserId: recipientId };
  const [known] = await tx
    .select({ threadId: chatParticipants.threadId })
    .from(chatParticipants)
    .where(
      and(
        eq(chatParticipants.firmId, firmId),
        eq(chatParticipants.userId, userId),
        eq(isClient ? chatParticipants.clientId : chatParticipants.otherUserId, recipientId),
      ),
    );
  if (known) return known.threadId;
  return startThread(tx, firmId, [
    { userId, ...otherEnd },
    ...(isClient ? [] : [{ userId: recipientId, otherUserId: userId }]),
  ]);
};

type Side = Pick<typeof chatParticipants.$inferInsert, 'userId' | 'otherUserId' | 'clientId'>;

const startThread = async (tx: Tx, firmId: string, sides: Side[]) => {
  const [thread] = await tx.insert(chatThreads).values({ firmId }).returning({ id: chatThreads.id });
  if (!thread) throw new Error('The thread was not started');
  const threadId = thread.id;
  await tx.insert(chatParticipants).values(sides.map(side => ({ firmId, threadId, ...side })));
  return threadId;
};
