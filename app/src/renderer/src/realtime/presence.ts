import type { DeviceState, PresenceFrame } from '@morvela/contract/realtime';
import { deviceId } from './deviceId.ts';

const AWAY_AFTER_SECONDS = 600;
const PRESENCE_CHECK_MS = 30_000;
/** The least time between two inputs that count. While away, the user's return should show at once. */
const INPUT_THROTTLE_MS = 5000;
const AWAY_RECHECK_MS = 1000;
const INPUT_EVENTS = ['pointerdown', 'keydown', 'wheel', 'pointermove', 'touchstart'];

type Sender = (frame: PresenceFrame) => boolean;

let state: DeviceState = 'active';
/** Not by the clock, which may be put right at any time. */
let lastInputAt = performance.now();
let sender: Sender | null = null;
let stopWatching: (() => void) | null = null;

/** The host knows about input in other windows, so its answer decides when it has one. */
export const deviceStateFrom = (
  hostIdleState: string | null | undefined,
  isPageHidden: boolean,
  msSinceInput: number,
): DeviceState => {
  if (hostIdleState === 'idle' || hostIdleState === 'locked') return 'away';
  if (hostIdleState === 'active') return 'active';
  return isPageHidden || msSinceInput >= AWAY_AFTER_SECONDS * 1000 ? 'away' : 'active';
};

export const presenceFrame = (): PresenceFrame => ({ action: 'presence', data: { state } });

/** What the socket's address says about this device. */
export const presenceConnectParams = () =>
  new URLSearchParams({
    deviceId: deviceId(),
    platform: window.api?.activity?.idleState ? 'desktop' : 'web',
    state,
  }).toString();

const askHost = async () => {
  try {
    return await window.api?.activity?.idleState?.(AWAY_AFTER_SECONDS);
  } catch {
    return null;
  }
};

const check = async () => {
  const hostIdleState = await askHost();
  const next = deviceStateFrom(hostIdleState, document.hidden, performance.now() - lastInputAt);
  if (next === state) return;
  state = next;
  // A frame that can't be sent now is made up for by the heartbeat, or by the next connection's address.
  sender?.(presenceFrame());
};

const noteInput = () => {
  const now = performance.now();
  if (now - lastInputAt < (state === 'away' ? AWAY_RECHECK_MS : INPUT_THROTTLE_MS)) return;
  lastInputAt = now;
  if (state === 'away') void check();
};

const noteVisibility = () => {
  if (!document.hidden) lastInputAt = performance.now();
  void check();
};

const watch = () => {
  const stopped = new AbortController();
  const { signal } = stopped;
  const timer = setInterval(() => void check(), PRESENCE_CHECK_MS);
  document.addEventListener('visibilitychange', noteVisibility, { signal });
  for (const name of INPUT_EVENTS) window.addEventListener(name, noteInput, { passive: true, signal });
  void check();
  return () => {
    clearInterval(timer);
    stopped.abort();
  };
};

/** Reports every change between active and away. A second start only changes who sends it. */
export const startPresenceReporter = (send: Sender) => {
  sender = send;
  stopWatching ??= watch();
};

export const stopPresenceReporter = () => {
  stopWatching?.();
  stopWatching = null;
  sender = null;
};
