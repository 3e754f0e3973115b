import { HUDDLE_HISTORY_PAGE_SIZE } from '@morvela/contract/huddles';
import { and, desc, eq, isNotNull, isNull, lt, ne, type SQL, sql } from 'drizzle-orm';
import { chatParticipants } from '../chat/chatTables.ts';
import { findOwnThread } from '../chat/chatThreads.ts';
import { acrossFirms, afterCommit, inFirm, type Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { removeFromRoom } from './callRooms.ts';
import { endHuddle } from './endHuddle.ts';
import { toHistoryItem, toHuddle } from './huddleRecords.ts';
import { huddles } from './huddleTable.ts';

export type PersonInFirm = Pick<Member, 'firmId' | 'userId'>;

export const isRunning = isNull(huddles.endedAt);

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
export const leaveHuddle = ({ firmId, userId }: PersonInFirm, huddleId: string) =>
  inFirm({ firmId }, tx => leaveCalls(tx, userId, eq(huddles.id, huddleId)));

/** Takes the person out of the running calls that the condition names. Nobody stays on a line that is given up. */
export const leaveCalls = async (tx: Tx, userId: string, which: SQL) => {
  const left = await tx
    .update(huddles)
    .set({ presentIds: sql`array_remove(${huddles.presentIds}, ${userId})` })
    .where(and(which, isRunning, sql`${userId} = any (${huddles.presentIds})`))
    .returning();
  for (const huddle of left)
    if (huddle.presentIds.length === 0)
      await endHuddle(tx, huddle, { reason: huddle.answeredAt ? null : 'no_answer', byUserId: userId });
    else afterCommit(tx, () => removeFromRoom({ firmId: huddle.firmId, huddleId: huddle.id }, userId));
};

/** Whoever enters a call has left all others, also those of other firms that they work for. */
export const leaveOtherFirms = async ({ firmId, userId }: PersonInFirm) => {
  const isElsewhere = and(
    ne(huddles.firmId, firmId),
    isRunning,
    sql`${userId} = any (${huddles.presentIds})`,
  );
  const calls = await acrossFirms(tx => tx.select().from(huddles).where(isElsewhere));
  for (const call of calls) await leaveHuddle({ firmId: call.firmId, userId }, call.id);
};

/** Only for a call that still rings for the person. */
const findRinging = async (tx: Tx, member: Member, huddleId: string) => {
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
  if (ringing) await findOwnThread(tx, member, ringing.threadId);
  return ringing;
};

export const declineHuddle = (member: Member, huddleId: string) =>
  inFirm(member, async tx => {
    const ringing = await findRinging(tx, member, huddleId);
    if (ringing) await endHuddle(tx, ringing, { reason: 'declined', byUserId: member.userId });
  });

/** It has rung for the person long enough. */
export const ringOutHuddle = (member: Member, huddleId: string) =>
  inFirm(member, async tx => {
    const ringing = await findRinging(tx, member, huddleId);
    if (ringing) await endHuddle(tx, ringing, { reason: 'no_answer' });
  });

/** For everybody, by one of those who are in it. */
export const endHuddleForAll = ({ firmId, userId }: PersonInFirm, huddleId: string) =>
  inFirm({ firmId }, async tx => {
    const [running] = await tx
      .select()
      .from(huddles)
      .where(and(eq(huddles.id, huddleId), isRunning, sql`${userId} = any (${huddles.presentIds})`))
      .for('update');
    if (running) await endHuddle(tx, running, { reason: null, byUserId: userId });
  });
