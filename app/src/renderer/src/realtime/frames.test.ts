import { fakeBackend } from '../testing/fakeBackend.ts';
import { expect, test, vi } from 'vitest';
import { askedSince, followFrames, receive, wait } from '../testing/frames.ts';
import { subscribeToAiChat } from '../assistant/answerFrames.ts';
import { handleFrame } from './frames.ts';

followFrames();

test.each([
  'no json',
  '[]',
  '{"type":"new-message"}',
  '{"type":"huddle-event","data":{"kind":"started"}}',
  '{"type":"unread-count","data":{"total":"3"}}',
  '{"type":"weather","data":{}}',
  new Blob(),
])('a message that nobody can use changes nothing: %s', async message => {
  const sent = fakeBackend({});
  handleFrame(message);
  await wait(60_000);
  expect(askedSince(sent)).toEqual([]);
});

test('the assistant gets its frames whole, until it stops listening', async () => {
  const heard = vi.fn<(frame: unknown) => void>();
  const stopListening = subscribeToAiChat(heard);
  const frame = { type: 'ai-chat-chunk', data: { chunk: 'The due date' } } as const;
  await receive(frame);
  stopListening();
  await receive(frame);
  expect(heard.mock.calls).toEqual([[frame]]);
});
