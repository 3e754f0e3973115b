import { HUDDLE_HISTORY_PAGE_SIZE, type EndReason } from '@morvela/contract/huddles';
import { and, desc, eq, isNotNull, isNull, lt, ne, sql } from 'drizzle-orm';
import { chatParticipants, chatThreads } from '../chat/chatTables.ts';
import { findOwnThread } from '../chat/chatThreads.ts';
import { threadPath } from '../chat/messageNotices.ts';
import { afterCommit, inFirm, type Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { notify } from '../notifications/notify.ts';
import { publish } from '../realtime/publish.ts';
import { type HuddleRow, toHistoryItem, toHuddle } from './huddleRecords.ts';
import { huddles } from './huddleTable.ts';

const isRunning = isNull(huddles.endedAt);

/** The call that runs in a thread, if any. */
export const findRunningHuddle = (member: Member, threadId: string) =>
  inFirm(member, async tx => {
    await findOwnThread(tx, member, threadId);
    const [running] = await tx
      .select()
      .from(huddles)
      .where(and(eq(huddles.threadId, threadId), isRunning));
    return running ? toHuddle(running) : null;
  });

/** Calls of colleagues that the person has not answered yet. */
export const findRingingHuddles = (member: Member) =>
  inFirm(member, async tx => {
    const rows = await tx
      .select({ huddle: huddles })
      .from(huddles)
      .innerJoin(chatParticipants, eq(chatParticipants.threadId, huddles.threadId))
      .where(
        and(
          eq(huddles.firmId, member.firmId),
          isRunning,
          isNull(huddles.answeredAt),
          ne(huddles.startedByUserId, member.userId),
          eq(chatParticipants.userId, member.userId),
        ),
      );
    return rows.map(({ huddle }) => toHuddle(huddle));
  });

export const listHuddleHistory = (member: Member, threadId: string, before?: string) =>
  inFirm(member, async tx => {
    await findOwnThread(tx, member, threadId);
    const rows = await tx
      .select()
      .from(huddles)
      .where(
        and(
          eq(huddles.threadId, threadId),
          isNotNull(huddles.endedAt),
          before ? lt(huddles.startedAt, new Date(before)) : undefined,
        ),
      )
      .orderBy(desc(huddles.startedAt))
      .limit(HUDDLE_HISTORY_PAGE_SIZE);
    return rows.map(toHistoryItem);
  });

/** Without effect for whoever is not in the call: the screens may say it twice, or after the end. */
export const leaveHuddle = (member: Member, huddleId: string) =>
  inFirm(member, async tx => {
    const { userId } = member;
    const [left] = await tx
      .update(huddles)
      .set({ presentIds: sql`array_remove(${huddles.presentIds}, ${userId})` })
      .where(and(eq(huddles.id, huddleId), isRunning, sql`${userId} = any (${huddles.presentIds})`))
      .returning();
    if (left?.presentIds.length === 0)
      await endHuddle(tx, left, member, left.answeredAt ? null : 'no_answer');
  });

/** Only for a call that still rings for the person. */
export const declineHuddle = (member: Member, huddleId: string) =>
  inFirm(member, async tx => {
    const [ringing] = await tx
      .select()
      .from(huddles)
      .where(
        and(
          eq(huddles.id, huddleId),
          isRunning,
          isNull(huddles.answeredAt),
          ne(huddles.startedByUserId, member.userId),
        ),
      )
      .for('update');
    if (!ringing) return;
    await findOwnThread(tx, member, ringing.threadId);
    await endHuddle(tx, ringing, member, 'declined');
  });

const endHuddle = async (tx: Tx, huddle: HuddleRow, endedBy: Member, reason: EndReason | null) => {
  const endedAt = new Date();
  const [ended] = await tx
    .update(huddles)
    .set({ endedAt, endedByUserId: endedBy.userId, endReason: reason, presentIds: [] })
    .where(eq(huddles.id, huddle.id))
    .returning();
  if (!ended) return;
  await tx.update(chatThreads).set({ updatedAt: endedAt }).where(eq(chatThreads.id, huddle.threadId));
  const people = await tx
    .select({ userId: chatParticipants.userId })
    .from(chatParticipants)
    .where(eq(chatParticipants.threadId, huddle.threadId));
  const userIds = people.map(({ userId }) => userId);
  const data = { kind: 'ended', huddle: toHuddle(ended), ...(reason && { reason }) } as const;
  afterCommit(tx, () => publish(huddle.firmId, userIds, { type: 'huddle-event', data }));
  if (reason !== 'no_answer') return;
  await notify(
    tx,
    huddle.firmId,
    userIds.filter(userId => !huddle.participantIds.includes(userId)),
    {
      category: 'SYSTEM',
      type: 'HUDDLE_MISSED',
      title: `Missed huddle from ${endedBy.name}`,
      body: 'Open the conversation to call back',
      linkPath: threadPath(huddle.threadId),
    },
  );
};
