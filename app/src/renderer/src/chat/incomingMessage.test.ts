import { fakeBackend } from '../testing/fakeBackend.ts';
import type { ChatMessage, ChatThread } from '@morvela/contract/chat';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { store } from '../store/store.ts';
import { askedSince, followFrames, receive, wait } from '../testing/frames.ts';
import { setActiveThreadId } from './activeThread.ts';
import { chatApi } from './chatApi.ts';

const thread = (id: string, changes: Partial<ChatThread> = {}): ChatThread => ({
  id,
  otherParticipant: { id: `${id}-peer`, name: id, type: 'staff' },
  updatedAt: '2027-01-04T10:00:00.000Z',
  unreadCount: 0,
  ...changes,
});

const message = (changes: Partial<ChatMessage> = {}): ChatMessage => ({
  id: 'm1',
  threadId: 't1',
  senderId: 'asha',
  body: 'Hello',
  createdAt: '2027-01-05T10:00:00.000Z',
  ...changes,
});

const { getChatThreads, getChatMessages } = chatApi.endpoints;
const unreadByThread = () =>
  getChatThreads
    .select()(store.getState())
    .data?.map(({ id, unreadCount }) => [id, unreadCount]);

followFrames();

beforeEach(async () => {
  fakeBackend({ 'GET /chat/threads': [thread('t2'), thread('t1')], 'GET /chat/threads/t1/messages': [] });
  await store.dispatch(getChatThreads.initiate());
  await store.dispatch(getChatMessages.initiate({ threadId: 't1' }));
});
afterEach(() => setActiveThreadId(null));

test('a message is added once, lifts its thread to the top and counts as unread', async () => {
  await receive({ type: 'new-message', data: message() });
  await receive({ type: 'new-message', data: message() });
  expect(getChatMessages.select({ threadId: 't1' })(store.getState()).data).toEqual([message()]);
  expect(unreadByThread()).toEqual([
    ['t1', 1],
    ['t2', 0],
  ]);
  await receive({ type: 'thread-read', data: { threadId: 't1' } });
  expect(unreadByThread()).toContainEqual(['t1', 0]);
});

test('a message is no news when the user sent it or sees it arrive', async () => {
  await receive({ type: 'new-message', data: message({ senderId: 'me' }) });
  setActiveThreadId('t1');
  await receive({ type: 'new-message', data: message({ id: 'm2', createdAt: '2027-01-05T10:01:00.000Z' }) });
  expect(unreadByThread()).toContainEqual(['t1', 0]);
});

test('a message of an unknown thread brings the first page, in front of what is listed', async () => {
  const sent = fakeBackend({ 'GET /chat/threads': [thread('t9', { unreadCount: 1 }), thread('t1')] });
  await receive({ type: 'new-message', data: message({ threadId: 't9' }) });
  await wait();
  expect(askedSince(sent)).toEqual(['GET /chat/threads']);
  expect(unreadByThread()).toEqual([
    ['t9', 1],
    ['t1', 0],
    ['t2', 0],
  ]);
});

const ids = (from: number, to: number) =>
  Array.from({ length: from - to + 1 }, (_, index) => `m${from - index}`);

test('after a long absence no message is missing in the middle', async () => {
  const newest = async (from: number, to: number) => {
    fakeBackend({ 'GET /chat/threads/t1/messages': ids(from, to).map(id => message({ id })) });
    await store.dispatch(getChatMessages.initiate({ threadId: 't1' }, { forceRefetch: true }));
    return getChatMessages
      .select({ threadId: 't1' })(store.getState())
      .data?.map(({ id }) => id);
  };
  expect(await newest(20, 1)).toEqual(ids(20, 1));
  expect(await newest(39, 20)).toEqual(ids(39, 1));
  expect(await newest(60, 41)).toEqual(ids(60, 41));
  // The line is back, and a message is faster than the question for those before it.
  await receive({ type: 'new-message', data: message({ id: 'm90' }) });
  expect(await newest(90, 71)).toEqual(ids(90, 71));
});

test('a message counts that arrives while an older answer is on its way', async () => {
  const older = Promise.withResolvers<unknown>();
  fakeBackend({ 'GET /chat/threads': () => older.promise });
  const subscription = store.dispatch(getChatThreads.initiate(undefined, { forceRefetch: true }));
  await receive({ type: 'new-message', data: message() });
  fakeBackend({ 'GET /chat/threads': [thread('t1', { unreadCount: 1 }), thread('t2')] });
  older.resolve([thread('t2'), thread('t1')]);
  await wait(1000);
  expect(unreadByThread()).toEqual([
    ['t1', 1],
    ['t2', 0],
  ]);
  subscription.unsubscribe();
});

test('further pages are added behind, and a search has a list of its own', async () => {
  const answer = (page: number, search?: string) => {
    fakeBackend({ 'GET /chat/threads': [thread(search ?? `page${page}`), thread('t1')] });
    return store.dispatch(getChatThreads.initiate({ page, search }));
  };
  await answer(2);
  await answer(1, ' Ram ');
  await answer(3);
  expect(unreadByThread()?.map(([id]) => id)).toEqual(['t2', 't1', 'page2', 'page3']);
  const found = getChatThreads.select({ search: 'ram' })(store.getState()).data;
  expect(found?.map(({ id }) => id)).toEqual([' Ram ', 't1']);
});
