import type { Huddle } from '@morvela/contract/huddles';

/** A call that Asha has just begun. */
export const huddle = (changes: Partial<Huddle> = {}): Huddle => ({
  id: 'h1',
  threadId: 't1',
  status: 'ACTIVE',
  startedByUserId: 'asha',
  participantIds: ['asha'],
  isRecorded: false,
  recordingStatus: 'NONE',
  ...changes,
});
