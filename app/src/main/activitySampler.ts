import { powerMonitor } from 'electron';
import { ACTIVITY_CHANNELS, type ActivityWindow } from '../shared/hostChannels.ts';
import { answer } from './ipc.ts';

const SAMPLE_INTERVAL_MS = 15_000;
const DEFAULT_IDLE_THRESHOLD_SECONDS = 300;
const MIN_IDLE_THRESHOLD_SECONDS = 60;
const IDLE_STATE_MIN_SECONDS = 60;
const IDLE_STATE_MAX_SECONDS = 3600;

type Sampler = {
  idleThresholdSeconds: number;
  windowStartedAt: number;
  lastSampleAt: number;
  activeSeconds: number;
  idleSeconds: number;
  timer: NodeJS.Timeout;
};

let sampler: Sampler | null = null;

/** Starts to count how long the user is active and idle. A second start begins anew. */
export const startTracking = (idleThresholdSeconds: unknown) => {
  stopTracking();
  const threshold = Math.round(Number(idleThresholdSeconds)) || DEFAULT_IDLE_THRESHOLD_SECONDS;
  const now = Date.now();
  sampler = {
    idleThresholdSeconds: Math.max(threshold, MIN_IDLE_THRESHOLD_SECONDS),
    windowStartedAt: now,
    lastSampleAt: now,
    activeSeconds: 0,
    idleSeconds: 0,
    timer: setInterval(sample, SAMPLE_INTERVAL_MS).unref(),
  };
};

export const stopTracking = () => {
  clearInterval(sampler?.timer);
  sampler = null;
};

/** Only the time beyond the threshold is idle: a short pause belongs to the work. */
const sample = () => {
  if (!sampler) return;
  const now = Date.now();
  // A clock that was set back must not take time away.
  const gap = Math.max(Math.round((now - sampler.lastSampleAt) / 1000), 0);
  sampler.lastSampleAt = now;
  if (gap === 0) return;
  const away = Math.max(powerMonitor.getSystemIdleTime() - sampler.idleThresholdSeconds, 0);
  const idle = Math.min(gap, away);
  sampler.idleSeconds += idle;
  sampler.activeSeconds += gap - idle;
};

/** Takes what was counted so far; the next window begins where this one ends. */
export const collectWindow = (): ActivityWindow | null => {
  sample();
  if (!sampler || sampler.activeSeconds + sampler.idleSeconds === 0) return null;
  const { windowStartedAt, activeSeconds, idleSeconds } = sampler;
  const now = Date.now();
  Object.assign(sampler, { windowStartedAt: now, activeSeconds: 0, idleSeconds: 0 });
  return {
    windowStartedAt: new Date(windowStartedAt).toISOString(),
    windowEndedAt: new Date(now).toISOString(),
    activeSeconds,
    idleSeconds,
  };
};

const toIdleStateThreshold = (value: unknown) => {
  const seconds = Number.isFinite(value) ? Math.round(Number(value)) : IDLE_STATE_MIN_SECONDS;
  return Math.min(Math.max(seconds, IDLE_STATE_MIN_SECONDS), IDLE_STATE_MAX_SECONDS);
};

export const registerActivityIpc = () => {
  answer(ACTIVITY_CHANNELS.start, (_page, idleThresholdSeconds) => startTracking(idleThresholdSeconds));
  answer(ACTIVITY_CHANNELS.stop, stopTracking);
  answer(ACTIVITY_CHANNELS.collect, collectWindow);
  answer(ACTIVITY_CHANNELS.idleState, (_page, seconds) =>
    powerMonitor.getSystemIdleState(toIdleStateThreshold(seconds)),
  );
};
