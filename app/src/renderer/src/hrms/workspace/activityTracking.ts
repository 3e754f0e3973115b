import { personOf } from '../../session/personChangeMiddleware.ts';
import { store } from '../../store/store.ts';
import { hrmsApi } from '../hrmsApi.ts';

export const REPORT_INTERVAL_MS = 300_000;
/** Nobody waits longer than this to be signed out. */
const LAST_REPORT_MS = 3000;

const signedIn = () => personOf(store.getState().auth);

type Period = { end: () => Promise<void> };

/** The host has one sampler for the whole application. */
let current: Period | undefined;

/**
 * Measures how long the user is active at this machine, and reports it every few minutes and at the end. Answers how it
 * is ended. Outside the desktop application there is nothing to measure with.
 */
export const startActivityPeriod = (person: string, idleThresholdSeconds: number) => {
  const { start, collect, stop } = window.api?.activity ?? {};
  if (!start || !collect || !stop) return () => {};

  const report = async () => {
    const measured = await collect().catch(() => null);
    // Whoever has signed in meanwhile didn't work these minutes, and nobody may report them any more.
    if (measured && person === signedIn())
      await store.dispatch(hrmsApi.endpoints.recordActivity.initiate(measured, { track: false }));
  };
  const timer = setInterval(() => void report(), REPORT_INTERVAL_MS);
  let ended: Promise<void> | undefined;
  const finish = async () => {
    clearInterval(timer);
    await report();
    // A later period has its own use for the sampler.
    if (current === period) await stop().catch(() => {});
  };
  const period: Period = { end: () => (ended ??= finish()) };

  current = period;
  start(idleThresholdSeconds).catch(() => {});
  return () => void period.end();
};

/** While the server still knows who worked. */
export const endActivityForLogout = () =>
  Promise.race([current?.end(), new Promise(resolve => setTimeout(resolve, LAST_REPORT_MS))]);
