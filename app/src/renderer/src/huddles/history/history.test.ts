import type { HuddleHistoryItem } from '@morvela/contract/huddles';
import { expect, test } from 'vitest';
import { describeHuddleCard } from './describeHuddleCard.ts';
import { buildTimeline } from './timeline.ts';

const ended = (id: string, time: string, changes: Partial<HuddleHistoryItem> = {}): HuddleHistoryItem => ({
  id,
  startedByUserId: 'asha',
  participantIds: ['asha'],
  endReason: null,
  durationSeconds: 65,
  startedAt: `2027-01-04T${time}:00.000Z`,
  answeredAt: null,
  endedAt: `2027-01-04T${time}:30.000Z`,
  endedByUserId: null,
  isRecorded: false,
  recordingStatus: 'NONE',
  recordingNeverStarted: false,
  transcriptStatus: 'NONE',
  transcriptError: null,
  summaryStatus: 'NONE',
  summaryError: null,
  ...changes,
});

const message = (id: string, time: string) => ({
  id,
  threadId: 't1',
  senderId: 'asha',
  body: '',
  createdAt: `2027-01-04T${time}.000Z`,
});

test('a call stands where it ended among the messages, and not above the oldest that is loaded', () => {
  const calls = [ended('c4', '12:00'), ended('c1', '08:00'), ended('c3', '10:01'), ended('c2', '10:00')];
  const messages = [message('m1', '09:00:00'), message('m2', '10:00:30'), message('m3', '11:00:00')];
  const { before, trailing } = buildTimeline(calls, messages);
  // The call that ended in the very moment of a message follows it.
  expect([...before.keys()]).toEqual(['m3']);
  expect(before.get('m3')?.map(({ id }) => id)).toEqual(['c2', 'c3']);
  expect(trailing.map(({ id }) => id)).toEqual(['c4']);
  expect(buildTimeline(calls, []).trailing).toHaveLength(4);
});

const mine = { startedByUserId: 'me', participantIds: ['me'] };
const both = ['asha', 'me'];

test.each([
  [{}, 'Missed huddle from Asha', 'callBack'],
  [{ endReason: 'declined' }, "You declined Asha's huddle", 'callBack'],
  [{ endReason: 'busy' }, 'Asha tried to reach you', 'callBack'],
  [{ participantIds: both }, 'Huddle ended · 1 min 5 s', 'callAgain'],
  [{ ...mine }, "Asha didn't answer", 'callAgain'],
  [{ ...mine, endReason: 'declined' }, 'Asha declined your huddle', 'callAgain'],
  [{ ...mine, endReason: 'busy' }, 'Asha was in another huddle', 'callAgain'],
])('%j reads "%s"', (changes, title, label) => {
  const card = describeHuddleCard(ended('c1', '10:00', changes), { myId: 'me', otherName: 'Asha' });
  expect(card).toMatchObject({ title, label });
});
