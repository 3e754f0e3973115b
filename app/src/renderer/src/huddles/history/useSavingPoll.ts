import { useEffect, useState } from 'react';

const FAST_POLL_MS = 5000;
const SLOW_POLL_MS = 30_000;
const FAST_WINDOW_MS = 2 * 60_000;
const GIVE_UP_MS = 15 * 60_000;

/** How often to look whether something is saved by now: more seldom after a while, and not for ever. */
export const useSavingPoll = (isSaving: boolean) => {
  const [interval, setPollInterval] = useState(FAST_POLL_MS);
  useEffect(() => {
    if (!isSaving) return undefined;
    const timers = [
      setTimeout(() => setPollInterval(SLOW_POLL_MS), FAST_WINDOW_MS),
      setTimeout(() => setPollInterval(0), GIVE_UP_MS),
    ];
    return () => {
      for (const timer of timers) clearTimeout(timer);
      setPollInterval(FAST_POLL_MS);
    };
  }, [isSaving]);
  return isSaving ? interval : 0;
};
