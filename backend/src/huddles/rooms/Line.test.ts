/*
 * Checks over real UDP that a line answers a connectivity request only under the name from its own
 * answer. The name and the address to knock at are read from that answer.
 */
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { classes, Message, methods, RTCPeerConnection } from 'werift';
import { Line } from './Line.ts';

test('a line answers its own window, and none that knocks for the call before', async () => {
  const window = new RTCPeerConnection({ iceServers: [] });
  window.addTransceiver('audio', { direction: 'recvonly' });
  const { sdp } = await window.createOffer();
  const line = new Line();
  const answer = await line.answer(sdp, []);
  const name = /^a=ice-ufrag:(.+)\r$/m.exec(answer)?.[1];
  const [, address, port] = /^a=candidate:\S+ 1 udp \d+ (\S+) (\d+)/m.exec(answer) ?? [];

  const socket = createSocket('udp4');
  let answers = 0;
  socket.on('message', () => answers++);
  const knock = (as: string) =>
    socket.send(
      new Message(methods.BINDING, classes.REQUEST).setAttribute('USERNAME', `${as}:window`).bytes,
      Number(port),
      address,
    );
  // The wrong name goes first and gets 100 ms, so the count can still be zero; afterwards, one
  // message to the right name is enough to pass.
  knock('before');
  await sleep(100);
  expect(answers).toBe(0);
  knock(name ?? '');
  await once(socket, 'message');

  socket.close();
  await Promise.all([line.close(), window.close()]);
});
