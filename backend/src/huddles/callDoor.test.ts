import { once } from 'node:events';
import type { ChatMessage } from '@morvela/contract/chat';
import type { JoinBundle } from '@morvela/contract/huddles';
import {
  ConnectionQuality,
  DisconnectReason,
  JoinRequest,
  LeaveRequest_Action,
  SignalRequest,
  SignalResponse,
  WrappedJoinRequest,
} from '@livekit/protocol';
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { aFirm } from '../testing/aFirm.ts';

type Said = NonNullable<ConstructorParameters<typeof SignalRequest>[0]>['message'];

/** Somebody calls a colleague, and connects to the call as LiveKit's client does. */
const aCall = async () => {
  const firm = await aFirm();
  const [asha, ravi] = [await firm.person(), await firm.person()];
  const message = { recipientId: ravi.id, recipientType: 'staff', body: 'A word?' };
  const { threadId } = (await asha.post<ChatMessage>('/chat/messages', message)).data;
  const { huddle, url, token: first } = (await asha.post<JoinBundle>('/huddles', { threadId })).data;
  const connect = (wish: ConstructorParameters<typeof JoinRequest>[0] = {}, token = first) => {
    const joinRequest = new JoinRequest(wish).toBinary();
    const query = new URLSearchParams({
      access_token: token,
      join_request: Buffer.from(new WrappedJoinRequest({ joinRequest }).toBinary()).toString('base64url'),
    });
    const socket = new WebSocket(`${url.replace('http', 'ws')}/rtc/v1?${query.toString()}`);
    onTestFinished(() => socket.terminate());
    return socket;
  };
  const joinAnew = async () => (await asha.post<JoinBundle>(`/huddles/${huddle.id}/join`, {})).data.token;
  return { asha, ravi, connect, joinAnew };
};

const say = (window: WebSocket, message: Said) => window.send(new SignalRequest({ message }).toBinary());

const hears = async (window: WebSocket) => {
  const [data] = (await once(window, 'message')) as [Buffer];
  return SignalResponse.fromBinary(data).message;
};

test('what a window does wrong ends its own connection and nothing else', async () => {
  const { connect } = await aCall();
  const heavy = connect();
  await hears(heavy);
  const sdp = `v=0\r\n${'m=audio 9 UDP/TLS/RTP/SAVPF 111\r\n'.repeat(1000)}`;
  say(heavy, { case: 'offer', value: { type: 'offer', sdp } });
  expect(await hears(heavy)).toMatchObject({ value: { action: LeaveRequest_Action.RECONNECT } });

  const loud = connect();
  await hears(loud);
  for (let count = 0; count < 1000; count++) say(loud, { case: 'mute', value: { muted: true } });
  await once(loud, 'close');

  // It is sent away, since nobody knows the connection that it had, and goes on to say something broken.
  const unknown = connect({ reconnect: true, participantSid: 'PA_of_yesterday' });
  unknown.once('upgrade', ({ socket: line }) => line.write(Buffer.from([0xff, 0xff, 0, 0])));
  await once(unknown, 'close');
  expect((await hears(connect())).case).toBe('join');
});

test('a window that wakes up after its person went on with the call at another stays out of it', async () => {
  const { connect, joinAnew } = await aCall();
  // Tokens tell their time in seconds.
  await new Promise(resolve => setTimeout(resolve, 1100));
  const phone = connect({}, await joinAnew());
  await hears(phone);
  for (const wish of [{ reconnect: true, participantSid: 'PA_before' }, {}]) {
    const said: unknown[] = [];
    const laptop = connect(wish);
    laptop.on('message', (data: Buffer) => said.push(SignalResponse.fromBinary(data).message));
    await once(laptop, 'close');
    expect(said.at(-1)).toMatchObject({ value: { reason: DisconnectReason.DUPLICATE_IDENTITY } });
  }
  expect(phone.readyState).toBe(WebSocket.OPEN);
});

test('whoever is deactivated in the middle of a call is sent away at once, and is not let in again', async () => {
  const { asha, ravi, connect } = await aCall();
  const window = connect();
  await hears(window);
  await ravi.delete(`/users/${asha.id}`);
  const said: unknown[] = [];
  window.on('message', (data: Buffer) => said.push(SignalResponse.fromBinary(data).message));
  say(window, { case: 'pingReq', value: {} });
  await once(window, 'close');
  expect(said.at(-1)).toMatchObject({ value: { reason: DisconnectReason.USER_REJECTED } });
  await expect(once(connect(), 'open')).rejects.toThrow('403');
});

test('a window that falls silent counts as lost before its person has left', async () => {
  const { connect } = await aCall();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const window = connect();
  await hears(window);
  vi.advanceTimersByTime(8000);
  expect(await hears(window)).toMatchObject({ value: { updates: [{ quality: ConnectionQuality.LOST }] } });
  vi.advanceTimersByTime(7000);
  expect(await hears(window)).toMatchObject({ value: { action: LeaveRequest_Action.RECONNECT } });
});
