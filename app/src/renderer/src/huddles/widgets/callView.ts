import type { Huddle } from '@morvela/contract/huddles';
import type { CallState } from '../huddleStore.ts';

const WORST_FIRST = ['lost', 'poor', 'good', 'excellent'] as const;
export type KnownQuality = (typeof WORST_FIRST)[number];

const RECORDING_WAIT_HINT_SECONDS = 15;

const worstOf = (qualities: readonly string[]) => WORST_FIRST.find(quality => qualities.includes(quality));

export const isWeak = (quality: KnownQuality | undefined) => quality === 'poor' || quality === 'lost';

/** What the call bar says of the others, of the line and of the recording. */
export const describeCall = (
  { status, remoteCount, speakingIds, mutedIds, quality }: CallState,
  { myId, huddle, seconds }: { myId: string | undefined; huddle: Huddle | undefined; seconds: number },
) => {
  const isAlone = status === 'connected' && remoteCount === 0;
  const theirs = Object.entries(quality).filter(([userId]) => userId !== myId);
  const ownQuality = myId ? worstOf([quality[myId] ?? '']) : undefined;
  return {
    isAlone,
    isOtherSpeaking: speakingIds.some(userId => userId !== myId),
    isOtherMuted: !isAlone && mutedIds.length > 0,
    ownQuality,
    weakLine: weakLineOf(status, ownQuality, worstOf(theirs.map(([, value]) => value))),
    recording: recordingOf(huddle, seconds),
  };
};

const weakLineOf = (
  status: CallState['status'],
  own: KnownQuality | undefined,
  theirs: KnownQuality | undefined,
) => {
  if (status === 'reconnecting') return null;
  if (isWeak(own)) return 'own';
  return isWeak(theirs) ? 'theirs' : null;
};

const recordingOf = (
  huddle: Huddle | undefined,
  seconds: number,
): 'recorded' | 'waiting' | 'failed' | null => {
  if (!huddle?.isRecorded) return null;
  if (huddle.recordingStatus === 'NONE' && seconds >= RECORDING_WAIT_HINT_SECONDS) return 'waiting';
  return huddle.recordingStatus === 'FAILED' ? 'failed' : 'recorded';
};
