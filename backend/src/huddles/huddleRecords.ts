import type { Huddle, HuddleHistoryItem } from '@morvela/contract/huddles';
import type { huddles } from './huddleTable.ts';

export type HuddleRow = typeof huddles.$inferSelect;

export const toHuddle = (row: HuddleRow): Huddle => ({
  id: row.id,
  threadId: row.threadId,
  status: row.endedAt ? 'ENDED' : 'ACTIVE',
  startedByUserId: row.startedByUserId,
  participantIds: row.participantIds,
  isRecorded: row.isRecorded,
  recordingStatus: row.recordingStatus,
});

export const toHistoryItem = (row: HuddleRow): HuddleHistoryItem => {
  const endedAt = row.endedAt ?? new Date();
  const spokeFrom = row.answeredAt ?? row.startedAt;
  return {
    id: row.id,
    startedByUserId: row.startedByUserId,
    participantIds: row.participantIds,
    endReason: row.endReason,
    durationSeconds: Math.round((endedAt.getTime() - spokeFrom.getTime()) / 1000),
    startedAt: row.startedAt.toISOString(),
    answeredAt: row.answeredAt?.toISOString() ?? null,
    endedAt: endedAt.toISOString(),
    endedByUserId: row.endedByUserId,
    isRecorded: row.isRecorded,
    recordingStatus: row.recordingStatus,
    recordingNeverStarted: row.isRecordingMissed,
    transcriptStatus: row.transcriptStatus,
    transcriptError: row.transcriptError,
    summaryStatus: row.summaryStatus,
    summaryError: row.summaryError,
  };
};
