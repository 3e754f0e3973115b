import type { ClientFrame, PingFrame } from '@morvela/contract/realtime';
import { screenSettings } from '../../../shared/buildSettings.ts';
import { getFreshFirebaseIdToken } from '../session/identityProvider.ts';
import { catchUp } from './catchUp.ts';
import { tellConnectionLost } from './connectionLoss.ts';
import { tellConnectionOpened } from './connectionOpened.ts';
import { fetchConnectTicket } from './connectTicket.ts';
import { closeDeadConnections } from './deadConnections.ts';
import { handleFrame } from './frames.ts';
import { createListeners } from './listeners.ts';
import {
  presenceConnectParams,
  presenceFrame,
  startPresenceReporter,
  stopPresenceReporter,
} from './presence.ts';
import { after, every } from './timers.ts';

const HEARTBEAT_INTERVAL_MS = 300_000;
const FIRST_BACKOFF_MS = 1000;
const MAX_BACKOFF_MS = 30_000;
/** A socket that closes sooner was no success: without growing pauses, every window would ask for everything each second. */
const STEADY_AFTER_MS = 10_000;
const OPENING_TIMEOUT_MS = 20_000;
const USUAL_OPENING_MS = 2000;
const LIFE_CHECK_MS = 15_000;
const ANSWER_TIMEOUT_MS = 8000;
const OPEN_TIMEOUT_MS = 8000;

/**
 * The one socket of this window goes through these states:
 *
 *     stopped ─▶ opening ─▶ open
 *                 ▲   │       │
 *                 │   ▼       │
 *                 waiting ◀───┘
 *
 * Whatever a state begins (a socket, its listeners, timers, an attempt that still asks for its ticket) ends when the
 * next one is entered. So nothing late can have a say, and there are never two sockets.
 */
export type SocketState = 'stopped' | 'opening' | 'open' | 'waiting';

let state: SocketState = 'stopped';
let socket: WebSocket | null = null;
let leaving = new AbortController();
/** Since a socket last stayed open. */
let reconnectAttempts = 0;
/** Whether something may have been said while no socket was open to hear it. */
let hasMissedNews = false;
/** Runs while the other side owes us a sign of life. */
let silenceTimer: ReturnType<typeof setTimeout> | undefined;

const listeners = createListeners<[]>();

/** Tells of each new state. Answers the function that ends it. */
export const onSocketStateChange = listeners.add;
export const getSocketState = () => state;

/** Answers the signal that this state has been left. A socket stays only if the next state takes it over. */
const enter = (next: SocketState, kept: WebSocket | null = null): AbortSignal => {
  const last = { state, socket };
  leaving.abort();
  leaving = new AbortController();
  noteSignOfLife();
  [state, socket] = [next, kept];
  if (last.socket !== kept) last.socket?.close();
  if (last.state === 'open') tellConnectionLost();
  if (last.state !== 'stopped' && next !== 'open') hasMissedNews = true;
  listeners.tell();
  return leaving.signal;
};

const openSocket = async (shouldRefreshToken = false) => {
  const left = enter('opening');
  after(OPENING_TIMEOUT_MS, left, scheduleReconnect);
  after(USUAL_OPENING_MS, left, () => {
    hasMissedNews = true;
  });
  const proof = await findProof(shouldRefreshToken, left).catch(() => null);
  if (left.aborted) return;
  if (!proof) {
    scheduleReconnect();
    return;
  }
  const opening = new WebSocket(`${screenSettings.socketUrl}?${proof}&${presenceConnectParams()}`);
  socket = opening;
  opening.addEventListener('open', () => keepOpen(opening), { signal: left });
  opening.addEventListener('close', scheduleReconnect, { signal: left });
};

/** Shows who we are: a ticket, or the id token where none is given out. */
const findProof = async (shouldRefreshToken: boolean, left: AbortSignal) => {
  const ticket = await fetchConnectTicket(left);
  if (ticket) return `ticket=${encodeURIComponent(ticket)}`;
  const token = await getFreshFirebaseIdToken(shouldRefreshToken);
  return token ? `token=${encodeURIComponent(token)}` : null;
};

const keepOpen = (opened: WebSocket) => {
  const left = enter('open', opened);
  after(STEADY_AFTER_MS, left, () => {
    reconnectAttempts = 0;
  });
  opened.addEventListener('close', scheduleReconnect, { signal: left });
  opened.addEventListener('message', hear, { signal: left });
  every(HEARTBEAT_INTERVAL_MS, left, () => sendSocketMessage(presenceFrame()));
  every(LIFE_CHECK_MS, left, askForSignOfLife);
  startPresenceReporter(sendSocketMessage);
  tellConnectionOpened();
  if (hasMissedNews) catchUp();
  hasMissedNews = false;
};

const hear = ({ data }: MessageEvent) => {
  noteSignOfLife();
  handleFrame(data);
};

const scheduleReconnect = () => {
  const left = enter('waiting');
  // When a server restarts, all windows lose it in the same moment. They come back one by one.
  const delay = FIRST_BACKOFF_MS * 2 ** reconnectAttempts * (0.5 + Math.random());
  reconnectAttempts += 1;
  // The first retry may still use the token at hand; after that, the token may be what is wrong.
  const shouldRefreshToken = reconnectAttempts > 1;
  after(Math.min(delay, MAX_BACKOFF_MS), left, () => void openSocket(shouldRefreshToken));
};

/** On a line that died without a word, a socket looks open for minutes. */
const askForSignOfLife = () => {
  if (silenceTimer !== undefined) return;
  const left = leaving.signal;
  silenceTimer = setTimeout(async () => {
    await closeDeadConnections();
    if (!left.aborted) replaceSocket();
  }, ANSWER_TIMEOUT_MS);
  socket?.send(JSON.stringify({ action: 'ping' } satisfies PingFrame));
};

const noteSignOfLife = () => {
  clearTimeout(silenceTimer);
  silenceTimer = undefined;
};

/** Keeps a socket open from now on, until `disconnectChatSocket`. */
export const connectChatSocket = () => {
  if (state === 'stopped' || state === 'waiting') void openSocket();
};

/** For when the line has probably changed: neither waits for the next retry nor trusts a socket that looks open. */
export const ensureChatSocketConnected = () => {
  if (state === 'open') askForSignOfLife();
  else if (state !== 'opening') {
    reconnectAttempts = 0;
    void openSocket();
  }
};

/** A socket may live through a short loss in which requests failed. A new one catches up by itself. */
export const followRegainedLine = () => {
  if (state === 'open') catchUp();
  ensureChatSocketConnected();
};

export const disconnectChatSocket = () => {
  enter('stopped');
  reconnectAttempts = 0;
  stopPresenceReporter();
};

export const replaceSocket = () => {
  if (state === 'stopped') return;
  reconnectAttempts = 1;
  void openSocket();
};

/** Sends at once or not at all: nothing is queued. */
export const sendSocketMessage = (frame: ClientFrame): boolean => {
  if (state !== 'open' || socket?.readyState !== WebSocket.OPEN) return false;
  socket.send(JSON.stringify(frame));
  return true;
};

const waitForSocketOpen = (timeoutMs = OPEN_TIMEOUT_MS) =>
  new Promise<boolean>(resolve => {
    const stopListening = onSocketStateChange(() => state === 'open' && resolve(true));
    setTimeout(() => {
      stopListening();
      resolve(false);
    }, timeoutMs);
  });

/** Opens the socket first when it must. Answers whether the frame was sent. */
export const sendSocketMessageEnsured = async (frame: ClientFrame, timeoutMs?: number): Promise<boolean> => {
  if (sendSocketMessage(frame)) return true;
  ensureChatSocketConnected();
  return (await waitForSocketOpen(timeoutMs)) && sendSocketMessage(frame);
};
