import { HUDDLE_NO_ANSWER_MS } from '@morvela/contract/huddles';
import type { CallState } from '../huddleStore.ts';

const HUDDLE_ALONE_MS = 300_000;

type CallPresence = Pick<CallState, 'status' | 'remoteCount'>;
type AutoEndReason = 'no_answer' | 'alone';

/** When a call in which nobody else is ends by itself, and why. */
export const planAutoEnd = ({ status, remoteCount }: CallPresence, hasHadRemote: boolean) => {
  if (status !== 'connected' || remoteCount > 0) return null;
  return hasHadRemote
    ? ({ reason: 'alone', delayMs: HUDDLE_ALONE_MS } as const)
    : ({ reason: 'no_answer', delayMs: HUDDLE_NO_ANSWER_MS } as const);
};

/** Ends a call that nobody answers, or that everybody else has left. */
export const createAutoEndWatcher = (onEnd: (reason: AutoEndReason) => void) => {
  let hasHadRemote = false;
  let pending: AutoEndReason | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let last: CallPresence | undefined;

  const update = (presence: CallPresence) => {
    last = presence;
    if (presence.remoteCount > 0) hasHadRemote = true;
    const plan = planAutoEnd(presence, hasHadRemote);
    // Being told the same again does not put the end off.
    if ((plan?.reason ?? null) === pending) return;
    stop();
    if (!plan) return;
    pending = plan.reason;
    timer = setTimeout(() => {
      pending = null;
      onEnd(plan.reason);
    }, plan.delayMs);
  };

  const stop = () => {
    clearTimeout(timer);
    pending = null;
  };

  return {
    update,
    stop,
    /** Somebody answered, though they may not be heard yet. */
    markAnswered: () => {
      if (hasHadRemote) return;
      hasHadRemote = true;
      if (last) update(last);
    },
  };
};
