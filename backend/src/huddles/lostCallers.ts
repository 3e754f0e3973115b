import { setTimeout as sleep } from 'node:timers/promises';
import { acrossFirms, inFirm } from '../database/database.ts';
import { defineTimedWork } from '../jobs/jobs.ts';
import { settings } from '../settings.ts';
import { mayStay } from './callDoor.ts';
import { peopleInRoom, roomOf } from './callRooms.ts';
import { endHuddle } from './endHuddle.ts';
import { isRunning, leaveHuddle } from './huddles.ts';
import { huddles } from './huddleTable.ts';

/** Windows need a moment to reach a call, also that of a process which has just started. */
const ARRIVES_WITHIN_MS = 20_000;

/** The running calls, with those who are in the room of each. */
const lookIntoRooms = async () => {
  const running = await acrossFirms(tx => tx.select().from(huddles).where(isRunning));
  return Promise.all(
    running.map(async huddle => {
      const call = { firmId: huddle.firmId, huddleId: huddle.id };
      return { huddle, roomName: roomOf(call), people: await peopleInRoom(call) };
    }),
  );
};

/** Those who count as being in a call, and are not in its room. */
const findMissing = async () =>
  (await lookIntoRooms()).flatMap(({ huddle: { id, firmId, presentIds }, people }) => {
    const inRoom = new Set(people.map(({ identity }) => identity));
    return presentIds.filter(userId => !inRoom.has(userId)).map(userId => ({ id, firmId, userId }));
  });

/** Nobody tells of a machine that fails in the middle of a call, and its owner would seem to be in it for ever. */
const findLostCallers = async (signal?: AbortSignal) => {
  const before = await findMissing();
  if (before.length === 0) return;
  await sleep(ARRIVES_WITHIN_MS, undefined, { signal, ref: false });
  for (const { id, firmId, userId } of await findMissing())
    if (before.some(missing => missing.id === id && missing.userId === userId))
      await leaveHuddle({ firmId, userId }, id);
};

/** The process before this one may have been killed. What fails here is done by the timed work. */
export const findCallersLostBefore = () => void findLostCallers().catch(() => undefined);

export const lostCallers = defineTimedWork('lost-callers', '* * * * *', findLostCallers);

/**
 * Our own rooms send away who may not stay. A LiveKit server would let them in again with the token that they have, so
 * there the call ends for both: nobody comes to that room any more.
 */
export const callsWithoutAccess = defineTimedWork('calls-without-access', '* * * * *', async () => {
  if (!settings.liveKit) return;
  for (const { huddle, roomName, people } of await lookIntoRooms()) {
    // A LiveKit server may have guests of its own, such as one that measures.
    const callers = people.filter(({ identity }) => huddle.participantIds.includes(identity));
    const answers = await Promise.all(callers.map(caller => mayStay(roomName, caller)));
    if (answers.includes(false)) await inFirm(huddle, tx => endHuddle(tx, huddle, { reason: null }));
  }
});
