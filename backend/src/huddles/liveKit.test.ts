import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import type { ChatMessage } from '@morvela/contract/chat';
import type { JoinBundle } from '@morvela/contract/huddles';
import { decodeJwt } from 'jose';
import { TokenVerifier } from 'livekit-server-sdk';
import { expect, onTestFinished, test, vi } from 'vitest';
import { settings } from '../settings.ts';
import { aFirm, type TestPerson } from '../testing/aFirm.ts';
import { PATIENCE } from '../testing/openWindow.ts';
import { callsWithoutAccess } from './lostCallers.ts';

type Question = { path: string | undefined; body: { room?: string; revokeTokenTs?: string } };

/** Stands for a LiveKit server, and keeps what it is asked, also by the work that looks after all calls. */
const aCallServer = async () => {
  const asked: Question[] = [];
  const people: { room?: string; identity?: string; attributes?: Record<string, string> }[] = [];
  const server = createServer((request, response) => {
    void json(request).then(read => {
      const body = read as Question['body'];
      const path = request.url?.split('/').at(-1);
      asked.push({ path, body });
      const participants = people.filter(({ room }) => room === body.room);
      const answer = path === 'ListParticipants' ? { participants } : {};
      return response.setHeader('content-type', 'application/json').end(JSON.stringify(answer));
    });
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const [key, secret] = ['firm', 'a-secret-of-at-least-thirty-two-characters'];
  settings.liveKit = { url, key, secret };
  onTestFinished(() => {
    settings.liveKit = null;
    server.close().closeAllConnections();
  });
  const letIn = async (token: string) => {
    const { sub: identity, attributes, video } = await new TokenVerifier(key, secret).verify(token);
    people.push({ room: video?.roomJoin ? video.room : undefined, identity, attributes });
    return people.at(-1);
  };
  return { url, asked, letIn };
};

/** Asha calls Ravi, and is in the room. */
const aCall = async () => {
  const firm = await aFirm();
  const [asha, ravi] = [await firm.person(), await firm.person()];
  const message = { recipientId: ravi.id, recipientType: 'staff', body: 'A word?' };
  const { threadId } = (await asha.post<ChatMessage>('/chat/messages', message)).data;
  const server = await aCallServer();
  const { data: bundle } = await asha.post<JoinBundle>('/huddles', { threadId });
  const { id } = bundle.huddle;
  const room = `${firm.id}.${id}`;
  expect(await server.letIn(bundle.token)).toMatchObject({ room, identity: asha.id });
  return { ...server, asha, ravi, threadId, bundle, id, room };
};

test('a LiveKit server that is named admits the same people, and hears when a call is over', async () => {
  const { url, asked, asha, ravi, bundle, id, room } = await aCall();
  expect(bundle.url).toBe(url);
  // Nothing of it passes through the backend, so nothing can be recorded here.
  expect((await asha.put('/huddles/settings', { huddleRecordingMode: 'ALWAYS' })).status).toBe(409);
  await ravi.post(`/huddles/${id}/decline`);
  await vi.waitFor(() => expect(asked).toContainEqual({ path: 'DeleteRoom', body: { room } }), PATIENCE);
});

test('whoever leaves a call that a LiveKit server carries can join it again at once', async () => {
  const { asked, ravi, id, room } = await aCall();
  await ravi.post(`/huddles/${id}/join`, {});
  await ravi.post(`/huddles/${id}/leave`);
  const { token } = (await ravi.post<JoinBundle>(`/huddles/${id}/join`, {})).data;
  const removal = await vi.waitFor(() => {
    const found = asked.find(({ path }) => path === 'RemoveParticipant');
    expect(found).toMatchObject({ body: { room, identity: ravi.id } });
    return found;
  }, PATIENCE);
  expect(decodeJwt(token).nbf).toBeGreaterThanOrEqual(Number(removal?.body.revokeTokenTs));
});

const lookAfterCalls = () => callsWithoutAccess.run(new AbortController().signal);

const NO_CALLS = { grantedPermissions: [], revokedPermissions: ['inbox:huddle:use'] };

test.each([
  ['who is deactivated', (asha, ravi) => asha.delete(`/users/${ravi.id}`)],
  ['who may call no longer', (asha, ravi) => asha.put(`/users/${ravi.id}/permissions`, NO_CALLS)],
  ['whose password was changed', (_asha, ravi) => ravi.setPassword('Another-1-for-Ravi')],
] satisfies [string, (asha: TestPerson, ravi: TestPerson) => Promise<unknown>][])(
  'a LiveKit server carries no call of somebody %s',
  async (_who, takeAccess) => {
    const { asked, letIn, asha, ravi, threadId, id, room } = await aCall();
    await letIn((await ravi.post<JoinBundle>(`/huddles/${id}/join`, {})).data.token);
    await lookAfterCalls();
    expect((await asha.get(`/huddles/thread/${threadId}`)).data).toMatchObject({ id });

    await takeAccess(asha, ravi);
    await lookAfterCalls();
    expect((await asha.get(`/huddles/thread/${threadId}`)).data).toBeNull();
    await vi.waitFor(() => expect(asked).toContainEqual({ path: 'DeleteRoom', body: { room } }), PATIENCE);
  },
);
