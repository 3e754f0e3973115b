import type { EndReason, HuddleEventFrame } from '@morvela/contract/huddles';
import { eq } from 'drizzle-orm';
import { chatParticipants, chatThreads } from '../chat/chatTables.ts';
import { afterCommit, type Tx } from '../database/database.ts';
import { publish } from '../realtime/publish.ts';
import { type HuddleRow, toHuddle } from './huddleRecords.ts';

/** Tells the two people of the thread. */
export const announce = async (
  tx: Tx,
  huddle: HuddleRow,
  kind: HuddleEventFrame['kind'],
  reason?: EndReason | null,
) => {
  const people = await tx
    .select({ userId: chatParticipants.userId })
    .from(chatParticipants)
    .where(eq(chatParticipants.threadId, huddle.threadId));
  const userIds = people.map(({ userId }) => userId);
  const data = { kind, huddle: toHuddle(huddle), ...(reason && { reason }) };
  afterCommit(tx, () => publish(huddle.firmId, userIds, { type: 'huddle-event', data }));
  return userIds;
};

export const touchThread = (tx: Tx, threadId: string, updatedAt: Date) =>
  tx.update(chatThreads).set({ updatedAt }).where(eq(chatThreads.id, threadId));
