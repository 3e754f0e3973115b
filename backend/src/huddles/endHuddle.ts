import type { EndReason } from '@morvela/contract/huddles';
import { and, eq, isNull } from 'drizzle-orm';
import { threadPath } from '../chat/messageNotices.ts';
import { afterCommit, type Tx } from '../database/database.ts';
import { notify } from '../notifications/notify.ts';
import { members } from '../users/userTables.ts';
import { startJob } from '../jobs/jobs.ts';
import { announce, touchThread } from './announceHuddle.ts';
import { closeRoom } from './callRooms.ts';
import type { HuddleRow } from './huddleRecords.ts';
import { huddles } from './huddleTable.ts';
import { saveRecording } from './recordings.ts';

type Ending = { reason: EndReason | null; byUserId?: string };

export const endHuddle = async (
  tx: Tx,
  { id, firmId, isRecorded, answeredAt }: HuddleRow,
  { reason, byUserId }: Ending,
) => {
  const endedAt = new Date();
  const [ended] = await tx
    .update(huddles)
    .set({
      endedAt,
      endedByUserId: byUserId,
      endReason: reason,
      presentIds: [],
      // Until it is saved.
      ...(isRecorded && answeredAt && { recordingStatus: 'RECORDING' }),
    })
    .where(and(eq(huddles.id, id), isNull(huddles.endedAt)))
    .returning();
  if (!ended) return;
  afterCommit(tx, () => closeRoom({ firmId, huddleId: id }));
  if (isRecorded) await startJob(tx, { firmId }, saveRecording, { huddleId: id });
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
