import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import type { ChatMessage } from '@morvela/contract/chat';
import type { JoinBundle } from '@morvela/contract/huddles';
import { TokenVerifier } from 'livekit-server-sdk';
import { expect, onTestFinished, test, vi } from 'vitest';
import { settings } from '../settings.ts';
import { aFirm } from '../testing/aFirm.ts';
import { PATIENCE } from '../testing/openWindow.ts';

/** Stands for a LiveKit server, and keeps what it is asked, also by the work that looks after all calls. */
const aCallServer = async () => {
  const asked: { path: string | undefined; body: unknown }[] = [];
  const server = createServer((request, response) => {
    void json(request).then(body => {
      asked.push({ path: request.url?.split('/').at(-1), body });
      return response.setHeader('content-type', 'application/json').end('{}');
    });
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  settings.liveKit = { url, key: 'firm', secret: 'a-secret-of-at-least-thirty-two-characters' };
  onTestFinished(() => {
    settings.liveKit = null;
    server.close().closeAllConnections();
  });
  return asked;
};

test('a LiveKit server that is named admits the same people, and hears when a call is over', async () => {
  const firm = await aFirm();
  const [asha, ravi] = [await firm.person(), await firm.person()];
  const message = { recipientId: ravi.id, recipientType: 'staff', body: 'A word?' };
  const { threadId } = (await asha.post<ChatMessage>('/chat/messages', message)).data;
  const asked = await aCallServer();
  const { url, key, secret } = settings.liveKit!;

  const { data: bundle } = await asha.post<JoinBundle>('/huddles', { threadId });
  expect(bundle.url).toBe(url);
  const room = `${firm.id}.${bundle.huddle.id}`;
  await expect(new TokenVerifier(key, secret).verify(bundle.token)).resolves.toMatchObject({
    sub: asha.id,
    video: { roomJoin: true, room },
  });
  // Nothing of it passes through the backend, so nothing can be recorded here.
  expect((await asha.put('/huddles/settings', { huddleRecordingMode: 'ALWAYS' })).status).toBe(409);
  await ravi.post(`/huddles/${bundle.huddle.id}/decline`);
  await vi.waitFor(() => expect(asked).toContainEqual({ path: 'DeleteRoom', body: { room } }), PATIENCE);
});
