import type { EndReason, HuddleEventFrame } from '@morvela/contract/huddles';
import { and, eq, isNull } from 'drizzle-orm';
import { chatParticipants, chatThreads } from '../chat/chatTables.ts';
import { threadPath } from '../chat/messageNotices.ts';
import { afterCommit, type Tx } from '../database/database.ts';
import { notify } from '../notifications/notify.ts';
import { publish } from '../realtime/publish.ts';
import { members } from '../users/userTables.ts';
import { closeRoom } from './callRooms.ts';
import { type HuddleRow, toHuddle } from './huddleRecords.ts';
import { huddles } from './huddleTable.ts';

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

type Ending = { reason: EndReason | null; byUserId?: string };

export const endHuddle = async (tx: Tx, { id, firmId }: HuddleRow, { reason, byUserId }: Ending) => {
  const endedAt = new Date();
  const [ended] = await tx
    .update(huddles)
    .set({ endedAt, endedByUserId: byUserId, endReason: reason, presentIds: [] })
    .where(and(eq(huddles.id, id), isNull(huddles.endedAt)))
    .returning();
  if (!ended) return;
  afterCommit(tx, () => closeRoom({ firmId, huddleId: id }));
  await touchThread(tx, ended.threadId, endedAt);
  const userIds = await announce(tx, ended, 'ended', reason);
  if (reason === 'no_answer') await noticeMissed(tx, ended, userIds);
};

const noticeMissed = async (tx: Tx, huddle: HuddleRow, userIds: string[]) => {
  const [caller] = await tx.select().from(members).where(eq(members.userId, huddle.startedByUserId));
  const missedBy = userIds.filter(userId => !huddle.participantIds.includes(userId));
  await notify(tx, huddle.firmId, missedBy, {
    category: 'SYSTEM',
    type: 'HUDDLE_MISSED',
    title: `Missed huddle from ${caller?.name ?? 'a colleague'}`,
    body: 'Open the conversation to call back',
    linkPath: threadPath(huddle.threadId),
  });
};
