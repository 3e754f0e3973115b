import { eq } from 'drizzle-orm';
import { acrossFirms, inFirm } from '../database/database.ts';
import { defineTimedWork } from '../jobs/jobs.ts';
import { peopleInRoom } from './callRooms.ts';
import type { HuddleRow } from './huddleRecords.ts';
import { isRunning, leaveHuddle } from './huddles.ts';
import { huddles } from './huddleTable.ts';

/**
 * Nobody tells of a machine that fails in the middle of a call, and its owner would seem to be in it for ever. Who is
 * missing twice in a row has left: after a restart, windows need a moment to come back.
 */
const findLostCallers = async () => {
  const running = await acrossFirms(tx => tx.select().from(huddles).where(isRunning));
  for (const huddle of running) await lookAfter(huddle);
};

const lookAfter = async (huddle: HuddleRow) => {
  const { id, firmId, presentIds, missingIds } = huddle;
  const inRoom = await peopleInRoom({ firmId, huddleId: id });
  const missing = presentIds.filter(userId => !inRoom.includes(userId));
  const lost = missing.filter(userId => missingIds.includes(userId));
  if (missing.length > 0 || missingIds.length > 0)
    await inFirm({ firmId }, tx => tx.update(huddles).set({ missingIds: missing }).where(eq(huddles.id, id)));
  for (const userId of lost) await leaveHuddle({ firmId, userId }, id);
};

export const lostCallers = defineTimedWork('lost-callers', '* * * * *', findLostCallers);
