// What the backend is measured against: the same work with nothing around it.
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Client } from 'pg';
import { WebSocketServer } from 'ws';

const database = new Client({ connectionString: process.env.DATABASE_URL });
await database.connect();

const frame = Buffer.from(JSON.stringify({ type: 'task-updated', data: { taskId: crypto.randomUUID() } }));
const sockets = new WebSocketServer({ noServer: true, perMessageDeflate: false });

const sendToAll = () => {
  for (const socket of sockets.clients) socket.send(frame, { binary: false });
};

const changeTask = (id: string | undefined) =>
  database.query({
    name: 'change',
    text: 'update tasks set title = $1 where id = $2',
    values: [`Title ${Date.now()}`, id],
  });

const answer = async (url: string) => {
  const [, action, id] = url.split('/');
  if (action === 'change') await changeTask(id);
  if (action) sendToAll();
};

const server = createServer((request, response) => {
  const finish = () => response.setHeader('content-type', 'application/json').end('{"data":"nothing"}');
  // Whoever only asks is answered at once.
  if (request.method === 'GET') finish();
  else void answer(request.url ?? '').then(finish);
});
server.on('upgrade', (request, stream, head) =>
  sockets.handleUpgrade(request, stream, head, socket => sockets.emit('connection', socket)),
);
server.listen(0, '127.0.0.1', () => {
  console.log(`Listening: http://127.0.0.1:${(server.address() as AddressInfo).port}`);
});
