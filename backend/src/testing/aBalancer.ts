import { once } from 'node:events';
import { createServer, type IncomingMessage, request } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { repeatUntil } from './repeatUntil.ts';

const HEALTH_EVERY_MS = 100;

/** Gives each request to the next of the backends that say they can serve, as plain load balancers do. */
export const aBalancer = async () => {
  const backends: string[] = [];
  let healthy: string[] = [];
  let turn = 0;
  /** Where the sockets went, the latest last. */
  const socketsAt: string[] = [];

  const next = () => new URL(healthy[(turn += 1) % healthy.length] ?? 'http://127.0.0.1:1');

  const look = async () => {
    const answers = backends.map(address => fetch(`${address}/api/health`).catch(() => null));
    const found = await Promise.all(answers);
    healthy = backends.filter((_, index) => found[index]?.ok);
  };
  let looking = Promise.resolve();
  // One look after the other: a late answer must not count more than the one after it.
  const lookAgain = () => (looking = looking.then(look));
  const { promise: isOver, resolve: end } = Promise.withResolvers<void>();
  void repeatUntil(isOver, async () => {
    await lookAgain();
    await sleep(HEALTH_EVERY_MS);
  });

  const server = createServer((asked, reply) => {
    const { hostname, port } = next();
    const headers = { ...asked.headers, 'x-forwarded-for': asked.socket.remoteAddress };
    const onward = request({ hostname, port, path: asked.url, method: asked.method, headers }, answer => {
      reply.writeHead(answer.statusCode ?? 502, answer.headers);
      answer.pipe(reply);
      answer.on('error', () => reply.destroy());
    });
    onward.on('error', () => (reply.headersSent ? reply.destroy() : reply.writeHead(502).end()));
    asked.pipe(onward);
  });
  server.on('upgrade', (asked, socket, head) => {
    const { hostname, port, origin } = next();
    socketsAt.push(origin);
    const onward = connect(Number(port), hostname, () => {
      onward.write(`${headOf(asked)}\r\n\r\n`);
      onward.write(head);
      socket.pipe(onward).pipe(socket);
    });
    onward.on('error', () => socket.destroy()).on('close', () => socket.destroy());
    socket.on('error', () => onward.destroy()).on('close', () => onward.destroy());
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');

  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    socketsAt,
    add: async (address: string) => {
      backends.push(address);
      await lookAgain();
    },
    stop: () => {
      end();
      server.closeAllConnections();
      server.close();
    },
  };
};

const headOf = ({ method, url, rawHeaders }: IncomingMessage) => {
  const lines = rawHeaders.flatMap((name, index) =>
    index % 2 === 0 ? [`${name}: ${rawHeaders[index + 1]}`] : [],
  );
  return [`${method} ${url} HTTP/1.1`, ...lines].join('\r\n');
};
