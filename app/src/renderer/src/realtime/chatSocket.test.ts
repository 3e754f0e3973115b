import { envelope, fakeBackend, refuse } from '../testing/fakeBackend.ts';
import type { ClientFrame } from '@morvela/contract/realtime';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { chatApi } from '../chat/chatApi.ts';
import { inboxApi } from '../inbox/inboxApi.ts';
import { onInboxChanged } from '../inbox/inboxChanges.ts';
import { notificationsApi } from '../notifications/notificationsApi.ts';
import { credentialsReceived } from '../session/authSlice.ts';
import { getFreshFirebaseIdToken } from '../session/identityProvider.ts';
import { store } from '../store/store.ts';
import { tasksApi } from '../tasks/tasksApi.ts';
import { authUser, person } from '../testing/people.ts';
import { reconnectChatSocketAfterResume, resumeAction } from './afterResume.ts';
import {
  connectChatSocket,
  disconnectChatSocket,
  ensureChatSocketConnected,
  followRegainedLine,
  replaceSocket,
  sendSocketMessage,
  sendSocketMessageEnsured,
} from './chatSocket.ts';

vi.mock('../session/identityProvider.ts', () => ({
  getFreshFirebaseIdToken: vi.fn<() => unknown>(),
  signOutFirebase: async () => {},
}));
const { getInboxMessages } = inboxApi.endpoints;
const askForToken = vi.mocked(getFreshFirebaseIdToken);

/** A server that answers pings while its line is alive, and says nothing else unless a test makes it. */
class FakeSocket extends EventTarget {
  static readonly CONNECTING = 0;
  static readonly OPEN = 1;
  static readonly CLOSED = 3;
  static all: FakeSocket[] = [];
  static isLineDead = false;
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
    const frame = JSON.parse(text) as { action: string };
    if (frame.action !== 'ping') this.sent.push(frame);
    else if (!FakeSocket.isLineDead)
      this.dispatchEvent(new MessageEvent('message', { data: '{"type":"pong"}' }));
  }
}

const wait = async (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const connectAndOpen = async () => {
  connectChatSocket();
  await wait();
  FakeSocket.latest.open();
};

const answers = {
  'POST /ws/ticket': { ticket: 'a/b' },
  'GET /huddles/ringing': [],
  'GET /notifications/unread-count': { unread: 0 },
  'GET /tasks': [],
  'GET /chat/threads/t1/messages': [],
  'GET /inbox/messages': { messages: [] },
};
let sentRequests: ReturnType<typeof fakeBackend>;
/** What the screens have asked for since the last look. */
const askedSince = () =>
  sentRequests
    .splice(0)
    .map(({ name, params }) => `${name} ${params.get('cursor') ?? ''}`.trim())
    .filter(name => !/ticket|huddles|health/.test(name))
    .toSorted();
const requests = (name: string) => sentRequests.filter(request => request.name === name);

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('WebSocket', FakeSocket);
  FakeSocket.all = [];
  FakeSocket.isLineDead = false;
  askForToken.mockReset().mockResolvedValue('id token');
  store.dispatch(credentialsReceived({ accessToken: 'access', user: authUser('asha') }));
  sentRequests = fakeBackend(answers);
});

afterEach(async () => {
  disconnectChatSocket();
  await wait(10_000);
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('the address carries a ticket for the active firm and this device', async () => {
  connectChatSocket();
  await wait();
  const { search } = new URL(FakeSocket.latest.url);
  expect(search).toMatch(/^\?ticket=a%2Fb&deviceId=[\w-]{36}&platform=web&state=active$/);
  expect(requests('POST /ws/ticket')[0]?.headers.get('x-firm-id')).toBe('firm-1');
});

test.each([
  ['cannot be had', {}],
  ['is no text', { 'POST /ws/ticket': envelope({ data: { ticket: 7 } }) }],
  ['is the page of a gateway', { 'POST /ws/ticket': new Response('<h1>Bad gateway</h1>', { status: 502 }) }],
])('where the ticket %s, the id token stands in', async (_case, made) => {
  fakeBackend(made);
  connectChatSocket();
  await wait();
  expect(FakeSocket.latest.url).toContain('?token=id%20token&deviceId=');
});

test('whoever is refused a ticket is signed out', async () => {
  await connectAndOpen();
  fakeBackend({ 'POST /ws/ticket': refuse(401, 'User account is suspended') });
  FakeSocket.latest.close();
  await wait(1550);
  expect(store.getState().auth.status).toBe('unauthenticated');
});

test('retries wait longer each time, and renew the token from the second on', async () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  fakeBackend({});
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

test('an attempt that nobody answers gives way to the next', async () => {
  connectChatSocket();
  await wait(21_500);
  expect(FakeSocket.all).toHaveLength(2);
  expect(FakeSocket.connected).toEqual([FakeSocket.latest]);
});

test('whatever closed the socket, the next one catches up once with all that shows', async () => {
  const shown = [
    store.dispatch(notificationsApi.endpoints.getUnreadNotificationCount.initiate()),
    store.dispatch(tasksApi.endpoints.getTasks.initiate()),
    store.dispatch(chatApi.endpoints.getChatMessages.initiate({ threadId: 't1' })),
    // Somebody has scrolled back; what is new is on the first page all the same.
    store.dispatch(chatApi.endpoints.getChatMessages.initiate({ threadId: 't1', cursor: 'older' })),
    store.dispatch(getInboxMessages.initiate({})),
  ];
  const stopFollowingInbox = onInboxChanged(() => {
    void store.dispatch(getInboxMessages.initiate({}, { forceRefetch: true, subscribe: false }));
  });
  await connectAndOpen();
  await wait(10_000);
  askedSince();

  const losses = {
    'the server closes it': () => FakeSocket.latest.close(),
    'the line dies without a word': () => {
      FakeSocket.isLineDead = true;
    },
    'the machine sleeps': () => reconnectChatSocketAfterResume(),
    'the frame is drawn anew': () => {
      disconnectChatSocket();
      connectChatSocket();
    },
    'the browser tells of a line before the next retry': async () => {
      FakeSocket.latest.close();
      await wait(60);
      ensureChatSocketConnected();
    },
  };
  for (const [loss, happen] of Object.entries(losses)) {
    const before = FakeSocket.latest;
    await happen();
    for (let seconds = 0; seconds < 40 && FakeSocket.latest === before; seconds++) await wait(1000);
    FakeSocket.isLineDead = false;
    FakeSocket.latest.open();
    await wait(10_000);
    expect([loss, ...askedSince()]).toEqual([
      loss,
      'GET /chat/threads/t1/messages',
      'GET /inbox/messages',
      'GET /notifications/unread-count',
      'GET /tasks',
      'POST /auth/login',
    ]);
  }
  stopFollowingInbox();
  for (const one of shown) one.unsubscribe();
});

test('a server that soon closes each socket again is asked less and less', async () => {
  await connectAndOpen();
  for (let seconds = 0; seconds < 60; seconds++) {
    if (FakeSocket.latest.readyState === FakeSocket.OPEN) FakeSocket.latest.close();
    else if (FakeSocket.latest.readyState === FakeSocket.CONNECTING) FakeSocket.latest.open();
    await wait(1000);
  }
  expect(FakeSocket.all.length).toBeLessThan(10);
});

test('whose rights have changed works on with the new ones', async () => {
  await connectAndOpen();
  fakeBackend({
    ...answers,
    'POST /auth/login': person('asha', { role: { permissions: ['tasks:view.all'] } }),
  });
  FakeSocket.latest.close();
  await wait(2000);
  FakeSocket.latest.open();
  await wait(4000);
  expect(store.getState().auth.user?.roles[0]?.permissions).toEqual(['tasks:view.all']);
});

test('a first socket that took its time catches up too', async () => {
  const bell = store.dispatch(notificationsApi.endpoints.getUnreadNotificationCount.initiate());
  connectChatSocket();
  await wait(3000);
  askedSince();
  FakeSocket.latest.open();
  await wait(5000);
  expect(askedSince()).toContain('GET /notifications/unread-count');
  bell.unsubscribe();
});

test('a loss that the socket lived through is caught up too', async () => {
  const bell = store.dispatch(notificationsApi.endpoints.getUnreadNotificationCount.initiate());
  await connectAndOpen();
  await wait(5000);
  askedSince();
  followRegainedLine();
  await wait(5000);
  expect(askedSince()).toContain('GET /notifications/unread-count');
  expect(FakeSocket.all).toHaveLength(1);
  bell.unsubscribe();
});

test('a socket that stays silent when the line may have changed is replaced within seconds', async () => {
  await connectAndOpen();
  ensureChatSocketConnected();
  await wait(15_000);
  expect(FakeSocket.all).toHaveLength(1);
  FakeSocket.isLineDead = true;
  ensureChatSocketConnected();
  await wait(10_000);
  expect(FakeSocket.all).toHaveLength(2);
  expect(FakeSocket.connected).toEqual([FakeSocket.latest]);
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

test('an attempt that began before a sign-out or another connection gives up', async () => {
  const { promise: lateTicket, resolve: answer } = Promise.withResolvers<unknown>();
  fakeBackend({ ...answers, 'POST /ws/ticket': () => lateTicket });
  connectChatSocket();
  disconnectChatSocket();
  fakeBackend(answers);
  connectChatSocket();
  await wait();
  FakeSocket.latest.open();
  answer({ ticket: 'late' });
  await wait(60_000);
  expect(FakeSocket.all).toHaveLength(1);

  disconnectChatSocket();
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

test('signals of one awakening replace the socket once, also when the clock is put right', async () => {
  await connectAndOpen();
  for (const now of [0, 4000, 6000, -3_600_000]) {
    reconnectChatSocketAfterResume(now, 100);
    await wait(100);
    FakeSocket.latest.open();
  }
  expect(FakeSocket.all).toHaveLength(4);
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
