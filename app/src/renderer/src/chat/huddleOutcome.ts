import type { HuddleHistoryItem } from '@morvela/contract/huddles';

type Call = Pick<HuddleHistoryItem, 'startedByUserId' | 'participantIds' | 'endReason'>;

/** What became of a call, as this person sees it. */
export const huddleOutcome = ({ startedByUserId, participantIds, endReason }: Call, userId?: string) => {
  if (!userId) return 'answered';
  if (startedByUserId === userId) {
    if (participantIds.some(id => id !== userId)) return 'answered';
    if (endReason === 'declined') return 'declined';
    return endReason === 'busy' ? 'busy' : 'noAnswer';
  }
  if (participantIds.includes(userId)) return 'answered';
  if (endReason === 'declined') return 'youDeclined';
  return endReason === 'busy' ? 'triedToReach' : 'missed';
};

export type HuddleOutcome = ReturnType<typeof huddleOutcome>;

/** In whole minutes and seconds. */
export const durationParts = (totalSeconds: number) => {
  const seconds = Math.max(0, Math.round(totalSeconds));
  return { minutes: Math.floor(seconds / 60), seconds: seconds % 60 };
};
