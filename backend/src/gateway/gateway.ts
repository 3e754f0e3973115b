import { type IncomingMessage, type Server, STATUS_CODES } from 'node:http';
import type { Duplex } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import { deviceState, pingFrame, presenceFrame } from '@morvela/contract/realtime';
import { WebSocketServer } from 'ws';
import { answerQuestion, isQuestion } from '../assistant/answerQuestion.ts';
import { signIn } from '../auth/signIn.ts';
import { isTooDeep } from '../http/isTooDeep.ts';
import { findMember } from '../http/member.ts';
import { isAllowedOrigin } from '../http/origins.ts';
import { forbidden, notFound, notSignedIn, Refusal } from '../http/refusals.ts';
import { CALL_SOCKET_PATH, enterCall } from '../huddles/callDoor.ts';
import { onLostMessages } from '../shared/sharedState.ts';
import { checkConnections } from '../realtime/checkConnections.ts';
import { addConnection, allConnections, type Connection } from '../realtime/connections.ts';
import { reportPresence } from '../realtime/presence.ts';
import { publishTo } from '../realtime/publish.ts';
import { redeemTicket } from '../realtime/tickets.ts';

/** The code that says: connect anew. */
const RESTARTED = 1012;
const CAUGHT_UP_WITHIN_MS = 3000;
const GOODBYE_MS = 100;
const MAX_MESSAGE_BYTES = 1024 * 1024;

const sockets = new WebSocketServer({
  noServer: true,
  clientTracking: false,
  // Compressing would cost each socket more memory than everything else about it.
  perMessageDeflate: false,
  maxPayload: MAX_MESSAGE_BYTES,
});

/** Lets the screens connect to /ws, on the port of the server. Answers the function that ends it. */
export const openGateway = (server: Server) => {
  server.on('upgrade', (request, stream, head) => void admit(request, stream, head));
  const stopChecking = checkConnections();
  onLostMessages(() => replaceConnections(CAUGHT_UP_WITHIN_MS));
  return async () => {
    stopChecking();
    replaceConnections(0);
    await sleep(GOODBYE_MS);
    for (const { socket } of allConnections()) socket.terminate();
  };
};

/**
 * The screens connect again by themselves, and then ask for what they may have missed. That is a good deal, so not all
 * of them should at once.
 */
export const replaceConnections = (withinMs: number) => {
  for (const { socket } of allConnections())
    setTimeout(() => socket.close(RESTARTED), Math.random() * withinMs).unref();
};

const admit = async (request: IncomingMessage, stream: Duplex, head: Buffer) => {
  // Whoever gives up while we look into who they are.
  stream.on('error', ignore);
  try {
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://backend');
    const isCall = pathname === CALL_SOCKET_PATH;
    if (pathname !== '/ws' && !isCall) throw notFound('There is nothing at this address.');
    if (!isAllowedOrigin(request.headers.origin)) throw forbidden('This page may not connect.');
    if (isCall) {
      await enterCall(request, stream, head);
      return;
    }
    const member = await identify(searchParams);
    const state = deviceState.catch('active').parse(searchParams.get('state'));
    sockets.handleUpgrade(request, stream, head, socket =>
      listenTo({ socket, member, state, hasAnswered: true }),
    );
  } catch (error) {
    // Nothing of it may be logged: the address holds a ticket or a token.
    const status = error instanceof Refusal ? error.statusCode : 503;
    const answer = `HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\nconnection: close\r\ncontent-length: 0\r\n\r\n`;
    stream.end(answer, () => stream.destroy());
  }
};

const identify = async (address: URLSearchParams) => {
  const token = address.get('token');
  const member = await (token ? findByToken(token) : redeemTicket(address.get('ticket') ?? ''));
  if (!member) throw notSignedIn('This ticket cannot be used any more.');
  return member;
};

/** A token names no firm: it counts for the one that the screens open with it. */
const findByToken = async (token: string) => {
  const { roles } = await signIn(token);
  return findMember(`Bearer ${token}`, roles[0]?.firmId);
};

const listenTo = (connection: Connection) => {
  const { socket } = connection;
  const remove = addConnection(connection);
  void reportPresence(connection.member);
  socket.on('close', () => {
    remove();
    void reportPresence(connection.member);
  });
  // What the other side does wrong ends its own socket and concerns nobody else.
  socket.on('error', ignore);
  socket.on('pong', () => (connection.hasAnswered = true));
  socket.on('message', text => {
    const frame = parse(text as Buffer);
    const { data: presence } = presenceFrame.safeParse(frame);
    if (presence) {
      connection.state = presence.data.state;
      void reportPresence(connection.member);
    }
    if (pingFrame.safeParse(frame).success) publishTo(connection, { type: 'pong' });
    if (isQuestion(frame)) void answerQuestion(connection, frame);
  });
};

const parse = (text: Buffer): unknown => {
  const json = String(text);
  try {
    return isTooDeep(json) ? null : JSON.parse(json);
  } catch {
    return null;
  }
};

const ignore = () => undefined;
