import type { IncomingMessage, Server } from 'node:http';

const MB = 1024 * 1024;
/** More than any file that people may send: what goes beyond it was never a mistake of theirs. */
const MOST_UNWANTED_BYTES = 64 * MB;
const LOOK_EVERY_MS = 500;
const PATIENCE_MS = 30_000;
/** The slowest line still brings as much within `PATIENCE_MS`. */
const LEAST_BYTES = 4 * 1024;

/**
 * Sees to it that no body holds up a connection. What is still to come when the answer is sent is read and forgotten:
 * the sender, browsers among them, may only look at the answer afterwards, and the next request waits behind it. A body
 * that no longer comes, only in drops or without end takes its connection along.
 */
export const watchBodies = (server: Server, patienceMs = PATIENCE_MS) => {
  server.on('request', (request, response) => {
    if (!hasBody(request)) return;
    response.on('finish', () => forgetRest(request));
    endWhenStuck(request, patienceMs);
  });
};

const hasBody = ({ headers }: IncomingMessage) =>
  'transfer-encoding' in headers || Number(headers['content-length']) > 0;

const forgetRest = (request: IncomingMessage) => {
  request.unpipe();
  request.resume();
  if (request.complete) return;
  const { socket } = request;
  const mostBytes = socket.bytesRead + MOST_UNWANTED_BYTES;
  const timer = setInterval(() => {
    if (socket.bytesRead > mostBytes) socket.destroy();
  }, LOOK_EVERY_MS);
  request.on('close', () => clearInterval(timer));
};

const endWhenStuck = (request: IncomingMessage, patienceMs: number) => {
  const { socket } = request;
  let before = socket.bytesRead;
  const timer = setInterval(() => {
    // What lies here unread waits for us, not for its sender.
    const isOurTurn = request.complete || request.readableLength > 0;
    if (!isOurTurn && socket.bytesRead - before < LEAST_BYTES) socket.destroy();
    before = socket.bytesRead;
  }, patienceMs);
  request.on('close', () => clearInterval(timer));
};
