import { setTimeout as sleep } from 'node:timers/promises';
import { acrossFirms } from '../database/database.ts';
import { defineTimedWork } from '../jobs/jobs.ts';
import { peopleInRoom } from './callRooms.ts';
import { isRunning, leaveHuddle } from './huddles.ts';
import { huddles } from './huddleTable.ts';

/** Windows need a moment to reach a call, also that of a process which has just started. */
const ARRIVES_WITHIN_MS = 20_000;

/** Those who count as being in a call, and are not in its room. */
const findMissing = async () => {
  const running = await acrossFirms(tx => tx.select().from(huddles).where(isRunning));
  const missing = running.map(async ({ id, firmId, presentIds }) => {
    const inRoom = await peopleInRoom({ firmId, huddleId: id });
    return presentIds.filter(userId => !inRoom.includes(userId)).map(userId => ({ id, firmId, userId }));
  });
  return (await Promise.all(missing)).flat();
};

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
