import { isRecord } from '../requests/isRecord.ts';
import { ensureChatSocketConnected, replaceSocket } from './chatSocket.ts';

const RESUME_RECONNECT_DEBOUNCE_MS = 5000;
const RESUME_RECONNECT_JITTER_MS = 3000;
const LONG_SLEEP_MS = 60_000;

let lastResumeReconnectAt = -Infinity;

/** After a long sleep the server has given the old socket up, though it still looks open from here. */
export const resumeAction = (signal: unknown): 'reconnect' | 'ensure' => {
  if (!isRecord(signal)) return 'ensure';
  const { reason, sleptMs } = signal;
  if (reason !== 'resume') return 'ensure';
  if (sleptMs == null) return 'reconnect';
  return typeof sleptMs === 'number' && sleptMs >= LONG_SLEEP_MS ? 'reconnect' : 'ensure';
};

/** One awakening sends several signals. Waits a moment, since a whole office may wake at the same time. */
export const reconnectChatSocketAfterResume = (
  now = Date.now(),
  delayMs = Math.random() * RESUME_RECONNECT_JITTER_MS,
) => {
  // The clock may have been set back meanwhile.
  if (Math.abs(now - lastResumeReconnectAt) < RESUME_RECONNECT_DEBOUNCE_MS) return;
  lastResumeReconnectAt = now;
  setTimeout(replaceSocket, delayMs);
};

export const followResume = (signal: unknown) => {
  if (resumeAction(signal) === 'reconnect') reconnectChatSocketAfterResume();
  else ensureChatSocketConnected();
};
