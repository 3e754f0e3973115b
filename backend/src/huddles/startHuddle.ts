/*
 * Decides who gets into a call between the two people of a thread, and keeps the call's row up to
 * date. Starting and joining check the firm's rules first, then work in one transaction that takes
 * the firm's turn before it looks at any call. Both end in toBundle, which runs after that
 * transaction and joins the call's data with what admitTo returns. The last function serves people
 * who already stand at a room: it notes them as present and answers yes or no.
 */
import type { HuddleSettings, JoinBundle, StartHuddleBody } from '@morvela/contract/huddles';
import { and, eq, ne, sql } from 'drizzle-orm';
import { findOwnThread } from '../chat/chatThreads.ts';
import { findBusy } from '../chat/presence.ts';
import { inFirm, type Tx } from '../database/database.ts';
import { takeTurn } from '../database/takeTurn.ts';
import { can, findMemberAgain, type Member, type SessionInFirm } from '../http/member.ts';
import { badRequest, conflict, forbidden, Refusal } from '../http/refusals.ts';
import { settings } from '../settings.ts';
import { readColleagues } from '../users/colleagues.ts';
import { members } from '../users/userTables.ts';
import { admitTo } from './callRooms.ts';
import { announce, touchThread } from './announceHuddle.ts';
import { type HuddleRow, toHuddle } from './huddleRecords.ts';
import { isRunning, leaveCalls, leaveOtherFirms } from './huddles.ts';
import { getHuddleSettings } from './huddleSettings.ts';
import { huddles } from './huddleTable.ts';

/** Whether somebody is free is decided for one call after the other. */
const takeCallTurn = (tx: Tx, firmId: string) => takeTurn(tx, firmId, 'calls');

/** Calls the other person of a thread, or joins them if they were faster. */
export const startHuddle = async (member: Member, wish: StartHuddleBody): Promise<JoinBundle> => {
  const rules = await callRules(member);
  const started = await inFirm(member, async tx => {
    const colleague = await findColleague(tx, member, wish.threadId);
    // The turn comes before the search for a running call. If both people of a thread call at
    // once, the second finds the row of the first and enters it instead of adding another.
    await takeCallTurn(tx, member.firmId);
    const [running] = await tx
      .select()
      .from(huddles)
      .where(and(eq(huddles.threadId, wish.threadId), isRunning));
    if (running) return enter(tx, member, running);
    const busy = await findBusy(tx, [colleague.userId]);
    // Kept, so that both can see that somebody tried.
    if (busy.size > 0) return noteBusy(tx, member, wish.threadId, colleague.name);
    // Only after the busy check, so a caller whose colleague is taken stays in the call they are
    // in.
    await leaveCalls(tx, member.userId, eq(huddles.firmId, member.firmId));
    const [huddle] = await tx
      .insert(huddles)
      .values({ ...callOfOne(member, wish.threadId), isRecorded: isToBeRecorded(rules, wish) })
      .returning();
    if (!huddle) throw new Error('The call was not added');
    await announce(tx, huddle, 'started');
    return huddle;
  });
  // noteBusy returns its refusal instead of throwing it. Thrown inside the transaction, it would
  // roll back the row of the missed call.
  if (started instanceof Refusal) throw started;
  return toBundle(member, started, wish.acknowledgeRecording);
};

const callRules = async (member: Member) => {
  const rules = await getHuddleSettings(member);
  if (!rules.huddlesEnabled) throw forbidden('Huddles are switched off for your firm.', 'HUDDLES_OFF');
  // Two people may have reached two processes, and only one of these would carry the sound.
  if (settings.redisUrl && !settings.liveKit)
    throw new Refusal(503, 'Huddles need a call server that nobody has set up yet.');
  return rules;
};

/**
 * With ALWAYS the wish does not count; with OPTIONAL a missing `record` means no; under any other
 * mode even `record: true` gives false.
 */
const isToBeRecorded = ({ huddleRecordingMode }: HuddleSettings, { record = false }: StartHuddleBody) =>
  huddleRecordingMode === 'ALWAYS' || (huddleRecordingMode === 'OPTIONAL' && record);

const callOfOne = ({ firmId, userId }: Member, threadId: string) => ({
  firmId,
  threadId,
  startedByUserId: userId,
  participantIds: [userId],
  presentIds: [userId],
});

const findColleague = async (tx: Tx, member: Member, threadId: string) => {
  const { otherUserId } = await findOwnThread(tx, member, threadId);
  if (!otherUserId) throw badRequest('Only colleagues can be called.');
  const [colleague] = await readColleagues(tx, member.firmId, eq(members.userId, otherUserId));
  // A colleague who was not found is undefined here, and is refused just as a deactivated one is.
  if (colleague?.status !== 'ACTIVE')
    throw conflict("This user is deactivated, so you can't start a huddle with them.", 'USER_INACTIVE');
  // It would ring, and nobody could answer.
  if (!colleague.can('inbox:huddle:use'))
    throw conflict(`${colleague.name} does not have access to huddles.`);
  return colleague;
};

const noteBusy = async (tx: Tx, member: Member, threadId: string, name: string) => {
  const now = new Date();
  // Spread after callOfOne, so the empty presentIds replaces the caller's own entry. One `now` for
  // start and end makes the call last exactly zero.
  const ending = { presentIds: [], startedAt: now, endedAt: now, endReason: 'busy' };
  const [missed] = await tx
    .insert(huddles)
    .values({ ...callOfOne(member, threadId), ...ending })
    .returning();
  if (missed) await announce(tx, missed, 'ended', 'busy');
  await touchThread(tx, threadId, now);
  return conflict(`${name} is in another huddle`, 'CALLEE_BUSY');
};

export const joinHuddle = async (
  member: Member,
  huddleId: string,
  hasAgreed: boolean,
): Promise<JoinBundle> => {
  await callRules(member);
  const joined = await inFirm(member, async tx => {
    await takeCallTurn(tx, member.firmId);
    const [huddle] = await tx
      .select()
      .from(huddles)
      .where(and(eq(huddles.id, huddleId), isRunning));
    if (!huddle) throw conflict('This huddle has ended.');
    await findOwnThread(tx, member, huddle.threadId);
    return enter(tx, member, huddle);
  });
  return toBundle(member, joined, hasAgreed);
};

/**
 * Coming in twice changes nothing: ['a', 'b'] with 'a' stays ['a', 'b'].
 */
const withPerson = (ids: string[], userId: string) => [...new Set([...ids, userId])];

/**
 * Needs the firm's turn to be held already: both lists are written back whole from the row that
 * was read before, so somebody who entered in between would be lost.
 */
const enter = async (tx: Tx, { firmId, userId }: Member, huddle: HuddleRow) => {
  // The call being entered is left out, or somebody who comes back to it would first be taken out
  // of it.
  await leaveCalls(tx, userId, and(eq(huddles.firmId, firmId), ne(huddles.id, huddle.id))!);
  // Only the first to come in besides the starter sets answeredAt. A starter who returns, or a
  // later entry, leaves it as it is.
  const isAnswer = !huddle.answeredAt && userId !== huddle.startedByUserId;
  const [entered] = await tx
    .update(huddles)
    .set({
      participantIds: withPerson(huddle.participantIds, userId),
      presentIds: withPerson(huddle.presentIds, userId),
      ...(isAnswer && { answeredAt: new Date() }),
    })
    .where(and(eq(huddles.id, huddle.id), isRunning))
    .returning();
  if (!entered) throw conflict('This huddle has ended.');
  // It rings for nobody who is in the call, and tells the others that somebody came.
  await announce(tx, entered, 'started');
  return entered;
};

const toBundle = async (member: Member, huddle: HuddleRow, hasAgreed = false): Promise<JoinBundle> => {
  // The turn and the leaving in the transaction cover one firm only; calls in the person's other
  // firms are dealt with here.
  await leaveOtherFirms(member);
  const call = { firmId: member.firmId, huddleId: huddle.id };
  // Both are needed: in a recorded call, somebody who has not agreed, or gave no answer, is
  // admitted with false.
  const isRecorded = huddle.isRecorded && hasAgreed;
  return { huddle: toHuddle(huddle), ...(await admitTo(call, { ...member, isRecorded })) };
};

/**
 * Somebody stands before a room with a good token. They come in while the call goes on and they are in no other; after
 * a lost line they are in it again.
 */
export const mayEnterRoom = async (session: SessionInFirm, huddleId: string) => {
  const { firmId, userId } = session;
  const member = await findMemberAgain(session);
  if (!can(member, 'inbox:huddle:use')) return false;
  return inFirm(member, async tx => {
    await takeCallTurn(tx, firmId);
    const busy = await findBusy(tx, [userId], huddleId);
    if (busy.size > 0) return false;
    // Removing before appending keeps each person in the list once: [a, b] with a becomes [b, a].
    // The database works on the row's current list, not on a copy read earlier. No row matches if
    // the call has ended or the person never started or joined it, and the answer is then no.
    const [entered] = await tx
      .update(huddles)
      .set({ presentIds: sql`array_append(array_remove(${huddles.presentIds}, ${userId}), ${userId})` })
      .where(and(eq(huddles.id, huddleId), isRunning, sql`${userId} = any (${huddles.participantIds})`))
      .returning();
    return entered !== undefined;
  });
};
