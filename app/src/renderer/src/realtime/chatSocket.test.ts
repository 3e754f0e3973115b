import { envelope, fakeBackend } from '../testing/fakeBackend.ts';
import type { ClientFrame } from '@morvela/contract/realtime';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { store } from '../store/store.ts';
import { notificationsApi } from '../notifications/notificationsApi.ts';
import { credentialsReceived } from '../session/authSlice.ts';
import { getFreshFirebaseIdToken } from '../session/identityProvider.ts';
import { tasksApi } from '../tasks/tasksApi.ts';
import { authUser } from '../testing/people.ts';
import {
  connectChatSocket,
  disconnectChatSocket,
  ensureChatSocketConnected,
  reconnectChatSocketAfterResume,
  replaceSocket,
  resumeAction,
  sendSocketMessage,
  sendSocketMessageEnsured,
} from './chatSocket.ts';

vi.mock('../session/identityProvider.ts', () => ({ getFreshFirebaseIdToken: vi.fn<() => unknown>() }));
const askForToken = vi.mocked(getFreshFirebaseIdToken);

/** A server that says nothing unless a test makes it. */
class FakeSocket extends EventTarget {
  static readonly CONNECTING = 0;
  static readonly OPEN = 1;
  static readonly CLOSED = 3;
  static all: FakeSocket[] = [];
  static get connected() {
    return FakeSocket.all.filter(socket => socket.readyState !== FakeSocket.CLOSED);
  }
  static get latest() {
    return FakeSocket.all.at(-1)!;
  }

  readyState = FakeSocket.CONNECTING;
  sent: unknown[] = [];
  readonly url: string;

  constructor(url: string) {
    super();
    this.url = url;
    FakeSocket.all.push(this);
  }
  open() {
    this.readyState = FakeSocket.OPEN;
    this.dispatchEvent(new Event('open'));
  }
  close() {
    if (this.readyState === FakeSocket.CLOSED) return;
    this.readyState = FakeSocket.CLOSED;
    // The browser tells later, when another socket may have taken the place.
    setTimeout(() => this.dispatchEvent(new Event('close')), 50);
  }
  send(text: string) {
    this.sent.push(JSON.parse(text));
  }
}

const wait = async (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const connectAndOpen = async () => {
  connectChatSocket();
  await wait();
  FakeSocket.latest.open();
};

let sentRequests: ReturnType<typeof fakeBackend>;
const requests = (name: string) => sentRequests.filter(request => request.name === name);

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('WebSocket', FakeSocket);
  FakeSocket.all = [];
  askForToken.mockReset().mockResolvedValue('id token');
  store.dispatch(credentialsReceived({ accessToken: 'access', user: authUser('asha') }));
  sentRequests = fakeBackend({
    'POST /ws/ticket': { ticket: 'a/b' },
    'GET /huddles/ringing': [],
    'GET /notifications/unread-count': { unread: 0 },
  });
});

afterEach(() => {
  disconnectChatSocket();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('the address carries a ticket for the active firm and this device', async () => {
  connectChatSocket();
  await wait();
  const { search } = new URL(FakeSocket.latest.url);
  expect(search).toMatch(/^\?ticket=a%2Fb&deviceId=[\w-]{36}&platform=web&state=active$/);
  expect(requests('POST /ws/ticket')[0]?.headers.get('x-firm-id')).toBe('firm-1');
});

test.each([
  ['is refused', {}],
  ['is no text', { 'POST /ws/ticket': envelope({ data: { ticket: 7 } }) }],
])('where the ticket %s, the id token stands in', async (_case, answers) => {
  fakeBackend(answers);
  connectChatSocket();
  await wait();
  expect(FakeSocket.latest.url).toContain('?token=id%20token&deviceId=');
});

test('retries wait longer each time, and renew the token from the second on', async () => {
  askForToken.mockRejectedValue(new Error('offline'));
  connectChatSocket();
  await wait();
  for (const delay of [1000, 2000, 4000, 8000, 16_000, 30_000, 30_000]) {
    const asked = askForToken.mock.calls.length;
    await wait(delay - 1);
    expect(askForToken).toHaveBeenCalledTimes(asked);
    await wait(1);
    expect(askForToken).toHaveBeenCalledTimes(asked + 1);
  }
  expect(askForToken.mock.calls.map(([isForced]) => isForced)).toEqual([
    false,
    false,
    ...Array.from({ length: 6 }, () => true),
  ]);
});

test('a connection that breaks is soon made again, and catches up on what it missed', async () => {
  const bell = store.dispatch(notificationsApi.endpoints.getUnreadNotificationCount.initiate());
  const taskList = store.dispatch(tasksApi.endpoints.getTasks.initiate());
  await connectAndOpen();
  await wait(10_000);
  expect(requests('GET /notifications/unread-count')).toHaveLength(1);
  for (const asked of [2, 3]) {
    FakeSocket.latest.close();
    await wait(50 + 999);
    expect(FakeSocket.connected).toEqual([]);
    await wait(1);
    FakeSocket.latest.open();
    await wait(3000);
    expect(requests('GET /notifications/unread-count')).toHaveLength(asked);
    expect(requests('GET /tasks')).toHaveLength(asked);
    expect(requests('GET /huddles/ringing')).toHaveLength(asked);
  }
  bell.unsubscribe();
  taskList.unsubscribe();
});

test('whoever asks for a connection while one is on its way, there is one socket', async () => {
  connectChatSocket();
  ensureChatSocketConnected();
  await wait();
  ensureChatSocketConnected();
  connectChatSocket();
  FakeSocket.latest.open();
  ensureChatSocketConnected();
  connectChatSocket();
  await wait(60_000);
  expect(FakeSocket.all).toHaveLength(1);
});

test('a likely connection is tried at once, in place of the next retry', async () => {
  askForToken.mockRejectedValue(new Error('offline'));
  connectChatSocket();
  await wait(20_000);
  askForToken.mockResolvedValue('id token');
  ensureChatSocketConnected();
  await wait();
  expect(FakeSocket.all).toHaveLength(1);
  FakeSocket.latest.open();
  await wait(60_000);
  expect(FakeSocket.all).toHaveLength(1);
});

test('an attempt that began before a sign-out or another connection gives up', async () => {
  const { promise: lateToken, resolve: answer } = Promise.withResolvers<string>();
  askForToken.mockReturnValueOnce(lateToken);
  connectChatSocket();
  disconnectChatSocket();
  connectChatSocket();
  await wait();
  answer('late token');
  await wait(60_000);
  expect(FakeSocket.all).toHaveLength(1);

  connectChatSocket();
  disconnectChatSocket();
  await wait(60_000);
  expect(FakeSocket.connected).toEqual([]);
  expect(vi.getTimerCount()).toBe(0);
});

test('a replaced socket has no say any more', async () => {
  await connectAndOpen();
  replaceSocket();
  await wait();
  FakeSocket.latest.open();
  await wait(60_000);
  expect(FakeSocket.all).toHaveLength(2);
  expect(FakeSocket.connected).toEqual([FakeSocket.latest]);
});

test.each([
  [{ reason: 'resume', sleptMs: 59_999 }, 'ensure'],
  [{ reason: 'resume', sleptMs: 60_000 }, 'reconnect'],
  [{ reason: 'resume', sleptMs: null }, 'reconnect'],
  [{ reason: 'resume', sleptMs: 'long' }, 'ensure'],
  [{ reason: 'unlock' }, 'ensure'],
  [null, 'ensure'],
])('after %j: %s', (signal, action) => expect(resumeAction(signal)).toBe(action));

test('signals of one awakening replace the socket once', async () => {
  await connectAndOpen();
  for (const now of [0, 4000, 6000]) {
    reconnectChatSocketAfterResume(now, 100);
    await wait(100);
    FakeSocket.latest.open();
  }
  expect(FakeSocket.all).toHaveLength(3);
});

test('a frame is sent once the socket is open, or reported as unsent', async () => {
  const frame: ClientFrame = { action: 'ai-chat', data: { messages: [] } };
  expect(sendSocketMessage(frame)).toBe(false);
  const isSent = sendSocketMessageEnsured(frame);
  await wait(2000);
  FakeSocket.latest.open();
  await wait(100);
  await expect(isSent).resolves.toBe(true);
  expect(FakeSocket.latest.sent).toEqual([frame]);

  disconnectChatSocket();
  const isSentLater = sendSocketMessageEnsured(frame);
  await wait(8000);
  await expect(isSentLater).resolves.toBe(false);
});

test('an open socket says every five minutes whether the user is there', async () => {
  await connectAndOpen();
  await wait(300_000);
  expect(FakeSocket.latest.sent).toEqual([{ action: 'presence', data: { state: 'active' } }]);
});
