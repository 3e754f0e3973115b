import { fakeBackend, refuse, type SentRequest } from '../testing/fakeBackend.ts';
import type { Huddle } from '@morvela/contract/huddles';
import { act, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { store } from '../store/store.ts';
import { startUnsavedInputTracking } from '../forms/unsavedInputTracking.ts';
import { type ConfirmRequest, registerConfirmListener } from '../notices/confirmDialog.ts';
import { loadToastSurface } from '../notices/toasts.ts';
import { chatApi } from '../chat/chatApi.ts';
import { credentialsReceived } from '../session/authSlice.ts';
import { askedSince, receive } from '../testing/frames.ts';
import { huddle } from '../testing/huddle.ts';
import { authUser } from '../testing/people.ts';
import { type CallRoom, holdCallRoom } from './currentCall.ts';
import { huddleStore } from './huddleStore.ts';
import { leaveHuddlesForLogout, resetHuddlesForSignOut } from './resetHuddles.ts';
import { syncHuddlesAfterConnect } from './syncHuddles.ts';

const over = (changes: Partial<Huddle> = {}) => huddle({ status: 'ENDED', ...changes });

/** Stands for the desktop's own notifications. */
const alertsShown: string[] = [];
class FakeAlert extends EventTarget {
  constructor(title: string) {
    super();
    alertsShown.push(title);
  }
}

const callIn = (id: string): CallRoom => {
  const room = {
    markAnswered: vi.fn<() => void>(),
    setMicMuted: vi.fn<(isMuted: boolean) => Promise<void>>(async () => {}),
    close: vi.fn<() => Promise<void>>(async () => {}),
  };
  holdCallRoom(room);
  huddleStore.setCall({ status: 'connected', huddleId: id, threadId: `${id}-thread` });
  return room;
};

// The control kit takes its time when every test wants it at once.
beforeAll(loadToastSurface);
startUnsavedInputTracking();

let sent: SentRequest[];
let thread = 0;

beforeEach(async () => {
  vi.stubGlobal('Notification', FakeAlert);
  alertsShown.length = 0;
  await resetHuddlesForSignOut();
  // Missed calls of one thread alert once in five minutes, so each test has a thread of its own.
  thread += 1;
  sent = fakeBackend({
    'GET /chat/threads': [
      { id: 't1', otherParticipant: { id: 'asha', name: 'Asha', type: 'staff' } },
      { id: `t1-${thread}`, otherParticipant: { id: 'asha', name: 'Asha', type: 'staff' } },
    ],
    'POST /huddles/h1/leave': null,
    'POST /huddles/h2/decline': null,
    'GET /huddles/thread/h1-thread': null,
  });
  store.dispatch(credentialsReceived({ accessToken: 'access', user: authUser('me') }));
  await store.dispatch(chatApi.endpoints.getChatThreads.initiate(undefined, { forceRefetch: true }));
  askedSince(sent);
});

afterEach(async () => {
  const { message, notification } = await loadToastSurface();
  act(() => {
    message.destroy();
    notification.destroy();
  });
});

const incomingId = () => huddleStore.getState().incoming?.id;

test('a colleague’s call rings until the user has joined', async () => {
  await receive({ type: 'huddle-event', data: { kind: 'started', huddle: huddle() } });
  expect(incomingId()).toBe('h1');
  await receive({
    type: 'huddle-event',
    data: { kind: 'started', huddle: huddle({ participantIds: ['asha', 'me'] }) },
  });
  expect(incomingId()).toBeUndefined();
  expect(huddleStore.getState().activeByThread.t1?.participantIds).toEqual(['asha', 'me']);
});

test('the user’s own call does not ring', async () => {
  await receive({
    type: 'huddle-event',
    data: { kind: 'started', huddle: huddle({ startedByUserId: 'me' }) },
  });
  expect(incomingId()).toBeUndefined();
});

test('a colleague who found the user busy is named, with a way to answer', async () => {
  // What is being written elsewhere is not lost unasked.
  const ask = vi.fn<(request: ConfirmRequest) => void>(({ resolve }) => resolve(true));
  const stopAnswering = registerConfirmListener(ask);
  const field = document.body.appendChild(document.createElement('textarea'));
  await userEvent.type(field, 'Half a sentence');
  await receive({ type: 'huddle-event', data: { kind: 'ended', huddle: over(), reason: 'busy' } });
  await screen.findByText('Asha tried to reach you');
  await userEvent.click(screen.getByRole('button', { name: 'Open chat' }));
  await vi.waitFor(() => expect(window.location.hash).toBe('#/mdm?thread=t1'));
  expect(ask).toHaveBeenCalledOnce();
  field.remove();
  stopAnswering();
});

test.each([
  ['no_answer', ['Missed huddle from Asha']],
  [undefined, ['Missed huddle from Asha']],
  ['declined', []],
  ['busy', []],
] as const)('a call that rang and ended (%s) alerts: %j', async (reason, alerts) => {
  const threadId = `t1-${thread}`;
  await receive({ type: 'huddle-event', data: { kind: 'started', huddle: huddle({ threadId }) } });
  await receive({ type: 'huddle-event', data: { kind: 'ended', huddle: over({ threadId }), reason } });
  expect(incomingId()).toBeUndefined();
  expect(alertsShown).toEqual(alerts);
});

test('a call that comes during another shows a notice, and declining it keeps the user where they are', async () => {
  callIn('h1');
  await receive({ type: 'huddle-event', data: { kind: 'started', huddle: huddle({ id: 'h2' }) } });
  expect(incomingId()).toBeUndefined();
  await screen.findByText('Asha is calling you');
  await userEvent.click(screen.getByRole('button', { name: 'Decline' }));
  await vi.waitFor(() => expect(sent.map(({ name }) => name)).toEqual(['POST /huddles/h2/decline']));
  expect(huddleStore.getState().call.huddleId).toBe('h1');
});

test('“Leave and join” that is refused says so, and the call goes on', async () => {
  const room = callIn('h1');
  await receive({ type: 'huddle-event', data: { kind: 'started', huddle: huddle({ id: 'h2' }) } });
  fakeBackend({ 'POST /huddles/h2/join': refuse(409, 'This huddle has ended.') });
  await userEvent.click(await screen.findByRole('button', { name: 'Leave and join' }));
  await screen.findByText('This huddle has ended.');
  expect(room.close).not.toHaveBeenCalled();
  expect(huddleStore.getState().call.huddleId).toBe('h1');
});

test('the running call hears that it was answered, and ends with a word but no request', async () => {
  const room = callIn('h1');
  const mine = { startedByUserId: 'me', threadId: 'h1-thread' };
  await receive({
    type: 'huddle-event',
    data: { kind: 'started', huddle: huddle({ ...mine, participantIds: ['me'] }) },
  });
  expect(room.markAnswered).not.toHaveBeenCalled();
  await receive({
    type: 'huddle-event',
    data: { kind: 'started', huddle: huddle({ ...mine, participantIds: ['me', 'asha'] }) },
  });
  expect(room.markAnswered).toHaveBeenCalledOnce();

  await receive({ type: 'huddle-event', data: { kind: 'ended', huddle: over(mine), reason: 'alone' } });
  await screen.findByText('Huddle ended — you were alone');
  expect(huddleStore.getState().call.status).toBe('idle');
  expect(room.close).toHaveBeenCalledOnce();
  await vi.waitFor(() => expect(sent.map(({ name }) => name)).toEqual(['GET /chat/threads']));
});

test('signing out leaves the call and forgets every other; a session that is over says nothing', async () => {
  callIn('h1');
  huddleStore.upsertHuddle(huddle());
  await leaveHuddlesForLogout();
  expect(askedSince(sent)).toContain('POST /huddles/h1/leave');
  expect(huddleStore.getState()).toMatchObject({
    activeByThread: {},
    call: { status: 'idle' },
    incoming: null,
  });

  callIn('h1');
  await resetHuddlesForSignOut();
  expect(askedSince(sent)).toEqual([]);
  expect(huddleStore.getState().call.status).toBe('idle');
});

test('a new connection finds what rings, and which calls have ended meanwhile', async () => {
  huddleStore.upsertHuddle(huddle({ id: 'h3', threadId: 't3' }));
  fakeBackend({
    'GET /huddles/ringing': [huddle()],
    'GET /huddles/thread/t1': huddle(),
    'GET /huddles/thread/t3': null,
  });
  await syncHuddlesAfterConnect();
  expect(incomingId()).toBe('h1');
  expect(Object.keys(huddleStore.getState().activeByThread)).toEqual(['t1']);
});
