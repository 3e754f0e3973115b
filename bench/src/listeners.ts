import { once } from 'node:events';
import { WebSocket } from 'ws';

const OPENED_TOGETHER = 100;

/** Sockets that are open at these addresses, and what they hear. */
export const listenAt = async (urls: string[]) => {
  let heard = 0;
  let awaited = { count: Number.POSITIVE_INFINITY, resolve: () => {} };
  const hear = () => {
    heard += 1;
    if (heard === awaited.count) awaited.resolve();
  };
  const sockets: WebSocket[] = [];
  for (let start = 0; start < urls.length; start += OPENED_TOGETHER)
    await Promise.all(
      urls.slice(start, start + OPENED_TOGETHER).map(async url => {
        const socket = new WebSocket(url, { perMessageDeflate: false });
        sockets.push(socket);
        socket.on('message', hear);
        await once(socket, 'open');
      }),
    );
  return {
    /** The milliseconds from the request until every socket has heard of it. */
    timeUntilAllHear: async (ask: () => Promise<unknown>) => {
      const { promise, resolve } = Promise.withResolvers<void>();
      awaited = { count: heard + urls.length, resolve };
      const start = performance.now();
      const timeToLast = promise.then(() => performance.now() - start);
      const [time] = await Promise.all([timeToLast, ask()]);
      return time;
    },
    close: () => sockets.forEach(socket => socket.terminate()),
  };
};
