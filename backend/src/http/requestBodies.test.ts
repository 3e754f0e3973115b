import { once } from 'node:events';
import { Agent, createServer, request } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { patience } from '../../../scripts/lib/patience.ts';
import { firmAtWork } from '../testing/aTask.ts';
import { testBackend } from '../testing/testBackend.ts';
import { watchBodies } from './requestBodies.ts';

const MB = 1024 * 1024;
const UNKNOWN_ID = '00000000-0000-4000-8000-000000000000';

test('a refused body leaves its connection usable', async () => {
  const { aTask, assignee } = await firmAtWork();
  const closed = await aTask({ status: 'CLOSED' });
  const { address } = await testBackend();
  const agent = new Agent({ keepAlive: true, maxSockets: 1 });
  onTestFinished(() => agent.destroy());

  const send = async (method: string, path: string, type = '', bytes = 0) => {
    const headers = {
      authorization: `Bearer ${assignee.token}`,
      'x-firm-id': assignee.firmId,
      ...(type && { 'content-type': type }),
    };
    const sent = request(`${address}/api${path}`, { method, agent, headers, timeout: patience(30_000) });
    sent.on('timeout', () => sent.destroy(new Error(`${method} ${path} got no answer`)));
    const part = 'content-disposition: form-data; name="file"; filename="ledger.pdf"';
    sent.end(type.startsWith('multipart') ? `--b\r\n${part}\r\n\r\n${'x'.repeat(bytes)}` : 'x'.repeat(bytes));
    const [answer] = await once(sent, 'response');
    answer.resume();
    await once(answer, 'end');
    return { status: answer.statusCode as number, port: sent.socket?.localPort };
  };

  const form = 'multipart/form-data; boundary=b';
  const refused = [
    [409, `/tasks/${closed.id}/attachments`, form],
    [404, `/tasks/${UNKNOWN_ID}/attachments`, form],
    [400, '/assets/upload', form],
    [404, '/nowhere', form],
    [413, '/tasks', 'application/json'],
  ] as const;
  for (const [status, path, type] of refused) {
    const answer = await send('POST', path, type, 3 * MB);
    expect([path, answer.status]).toEqual([path, status]);
    expect(await send('GET', '/health')).toEqual({ status: 200, port: answer.port });
  }
});

test('a body that would take long to read is refused before that', async () => {
  const { assignee } = await firmAtWork();
  const { address } = await testBackend();
  const send = async (path: string, lists: number, text = '') => {
    const headers = {
      authorization: `Bearer ${assignee.token}`,
      'x-firm-id': assignee.firmId,
      'content-type': 'application/json',
    };
    const body = `{"text":"\\"${text}","lists":${'['.repeat(lists)}${']'.repeat(lists)}}`;
    return (await fetch(`${address}/api${path}`, { method: 'POST', headers, body })).status;
  };
  expect(await send('/ws/ticket', 20, '['.repeat(100_000))).toBe(200);
  expect(await send('/ws/ticket', 100)).toBe(400);
  expect(await send('/auth/login', 1, 'x'.repeat(100_000))).toBe(413);
});

test('a body that stays away, drips or never ends takes its connection along, a slow one arrives', async () => {
  const server = createServer((incoming, answer) => {
    if (incoming.url === '/refused') answer.end('no');
    else incoming.resume().on('end', () => answer.end('thank you'));
  });
  const mostMs = patience(1500);
  watchBodies(server, mostMs);
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void server.close());

  const send = async (path: string, piece: string, everyMs: number, pieces = Infinity) => {
    const socket = connect((server.address() as AddressInfo).port, '127.0.0.1').setEncoding('utf8');
    onTestFinished(() => void socket.destroy());
    let answer = '';
    socket.on('data', text => (answer += text)).on('error', () => undefined);
    socket.write(`POST ${path} HTTP/1.1\r\nhost: x\r\ntransfer-encoding: chunked\r\n\r\n`);
    const chunk = `${piece.length.toString(16)}\r\n${piece}\r\n`;
    for (let count = 0; count < pieces && !socket.closed; count++) {
      if (piece) socket.write(chunk);
      await pause(everyMs);
    }
    if (!socket.closed) socket.end('0\r\n\r\n');
    if (!socket.closed) await once(socket, 'close');
    return answer;
  };
  const answers = await Promise.all([
    send('/', '', 50),
    send('/', 'x', 50),
    send('/refused', 'x'.repeat(MB), 5),
    send('/', 'x'.repeat(5000), 100, (2.3 * mostMs) / 100),
  ]);
  expect(answers.map(answer => answer.split('\r\n').at(-1))).toEqual(['', '', 'no', 'thank you']);
});
