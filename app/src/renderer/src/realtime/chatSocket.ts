import type { ClientFrame } from '@morvela/contract/realtime';
import { screenSettings } from '../../../shared/buildSettings.ts';
import { isRecord } from '../requests/isRecord.ts';
import { syncHuddlesAfterConnect } from '../huddles/syncHuddles.ts';
import { signalInboxChanged } from '../inbox/inboxChanges.ts';
import { scheduleNotificationRefresh } from '../notifications/notificationFrames.ts';
import { getFreshFirebaseIdToken } from '../session/identityProvider.ts';
import { tellConnectionLost } from './connectionLoss.ts';
import { fetchConnectTicket } from './connectTicket.ts';
import { handleFrame } from './frames.ts';
import {
  presenceConnectParams,
  presenceFrame,
  startPresenceReporter,
  stopPresenceReporter,
} from './presence.ts';

const HEARTBEAT_INTERVAL_MS = 300_000;
const FIRST_BACKOFF_MS = 1000;
const MAX_BACKOFF_MS = 30_000;
const RESUME_RECONNECT_DEBOUNCE_MS = 5000;
const RESUME_RECONNECT_JITTER_MS = 3000;
const LONG_SLEEP_MS = 60_000;
const OPEN_TIMEOUT_MS = 8000;
const OPEN_POLL_MS = 100;

/** The one socket of this window. A socket that is replaced no longer counts, whatever it still reports. */
let socket: WebSocket | null = null;
let isWanted = false;
/** Raised whenever an attempt under way must give up: it compares the number that it began with. */
let connectGeneration = 0;
/** The generation whose attempt is asking for its token or ticket now. */
let openingGeneration: number | null = null;
/** Since the last successful opening. */
let reconnectAttempts = 0;
let reconnectTimer: ReturnType<typeof setTimeout> | undefined;
let heartbeatTimer: ReturnType<typeof setInterval> | undefined;
let resumeTimer: ReturnType<typeof setTimeout> | undefined;
let lastResumeReconnectAt = -Infinity;

const isOpen = () => socket?.readyState === WebSocket.OPEN;

const isOpenOrOpening = () =>
  isOpen() || socket?.readyState === WebSocket.CONNECTING || openingGeneration === connectGeneration;

/** Sends at once or not at all: nothing is queued. */
export const sendSocketMessage = (frame: ClientFrame): boolean => {
  if (!isOpen()) return false;
  socket?.send(JSON.stringify(frame));
  return true;
};

const startHeartbeat = () => {
  clearInterval(heartbeatTimer);
  heartbeatTimer = setInterval(() => sendSocketMessage(presenceFrame()), HEARTBEAT_INTERVAL_MS);
};

const scheduleReconnect = () => {
  const delay = Math.min(FIRST_BACKOFF_MS * 2 ** reconnectAttempts, MAX_BACKOFF_MS);
  reconnectAttempts += 1;
  // The first retry may still use the token at hand; after that, the token may be what is wrong.
  const shouldRefreshToken = reconnectAttempts > 1;
  reconnectTimer = setTimeout(() => void startSocket(shouldRefreshToken), delay);
};

const listenTo = (opened: WebSocket) => {
  socket = opened;
  opened.addEventListener('open', () => {
    if (reconnectAttempts > 0) {
      scheduleNotificationRefresh();
      signalInboxChanged();
    }
    reconnectAttempts = 0;
    startHeartbeat();
    startPresenceReporter(sendSocketMessage);
    void syncHuddlesAfterConnect();
  });
  opened.addEventListener('message', ({ data }) => handleFrame(data));
  opened.addEventListener('error', () => opened.close());
  opened.addEventListener('close', () => {
    if (opened !== socket) return;
    socket = null;
    clearInterval(heartbeatTimer);
    tellConnectionLost();
    if (isWanted) scheduleReconnect();
  });
};

const openSocket = async (shouldRefreshToken: boolean): Promise<'opened' | 'stale' | 'failed'> => {
  const generation = connectGeneration;
  const isStale = () => !isWanted || generation !== connectGeneration;
  const token = await getFreshFirebaseIdToken(shouldRefreshToken).catch(() => undefined);
  if (isStale()) return 'stale';
  if (!token) return 'failed';
  const ticket = await fetchConnectTicket();
  if (isStale()) return 'stale';
  const proof = ticket ? `ticket=${encodeURIComponent(ticket)}` : `token=${encodeURIComponent(token)}`;
  listenTo(new WebSocket(`${screenSettings.socketUrl}?${proof}&${presenceConnectParams()}`));
  return 'opened';
};

const startSocket = async (shouldRefreshToken = false) => {
  clearTimeout(reconnectTimer);
  const generation = connectGeneration;
  openingGeneration = generation;
  const outcome = await openSocket(shouldRefreshToken).catch(() => 'failed' as const);
  if (outcome === 'stale') return;
  openingGeneration = null;
  if (outcome === 'failed') scheduleReconnect();
};

/** Keeps a socket open from now on, until `disconnectChatSocket`. */
export const connectChatSocket = () => {
  isWanted = true;
  connectGeneration += 1;
  if (!isOpenOrOpening()) void startSocket();
};

/** For when a connection has become likely: doesn't wait for the next retry. */
export const ensureChatSocketConnected = () => {
  isWanted = true;
  if (isOpenOrOpening()) return;
  reconnectAttempts = 0;
  void startSocket();
};

const dropSocket = () => {
  connectGeneration += 1;
  clearInterval(heartbeatTimer);
  clearTimeout(reconnectTimer);
  const dropped = socket;
  socket = null;
  dropped?.close();
  tellConnectionLost();
};

export const disconnectChatSocket = () => {
  isWanted = false;
  dropSocket();
  clearTimeout(resumeTimer);
  reconnectAttempts = 0;
  stopPresenceReporter();
};

/** A new socket that catches up on what the old one may have missed. */
export const replaceSocket = () => {
  if (!isWanted) return;
  dropSocket();
  reconnectAttempts = 1;
  void startSocket();
};

/** After a long sleep the server has given the old socket up, though it still looks open from here. */
export const resumeAction = (signal: unknown): 'reconnect' | 'ensure' => {
  if (!isRecord(signal)) return 'ensure';
  const { reason, sleptMs } = signal;
  if (reason !== 'resume') return 'ensure';
  if (sleptMs == null) return 'reconnect';
  return typeof sleptMs === 'number' && sleptMs >= LONG_SLEEP_MS ? 'reconnect' : 'ensure';
};

/** Waits a moment, since a whole office may wake at the same time. */
export const reconnectChatSocketAfterResume = (
  now = Date.now(),
  delayMs = Math.random() * RESUME_RECONNECT_JITTER_MS,
) => {
  if (!isWanted || now - lastResumeReconnectAt < RESUME_RECONNECT_DEBOUNCE_MS) return;
  lastResumeReconnectAt = now;
  clearTimeout(resumeTimer);
  resumeTimer = setTimeout(replaceSocket, delayMs);
};

const waitForSocketOpen = async (timeoutMs = OPEN_TIMEOUT_MS): Promise<boolean> => {
  const deadline = Date.now() + timeoutMs;
  while (!isOpen()) {
    if (Date.now() >= deadline) return false;
    await new Promise(resolve => setTimeout(resolve, OPEN_POLL_MS));
  }
  return true;
};

/** Opens the socket first when it must. Answers whether the frame was sent. */
export const sendSocketMessageEnsured = async (frame: ClientFrame, timeoutMs?: number): Promise<boolean> => {
  if (sendSocketMessage(frame)) return true;
  ensureChatSocketConnected();
  return (await waitForSocketOpen(timeoutMs)) && sendSocketMessage(frame);
};
