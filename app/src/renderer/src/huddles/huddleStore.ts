import type { Huddle } from '@morvela/contract/huddles';
import { holdAlertsDuringCalls } from '../notifications/alertHold.ts';
import { createListeners } from '../realtime/listeners.ts';

/** This window's own call. */
export type CallState = {
  status: 'idle' | 'connecting' | 'connected' | 'reconnecting';
  huddleId: string | null;
  threadId: string | null;
  isMuted: boolean;
  /** Why the last call failed, in the user's words. Outlives the call. */
  error: string | null;
  /** Milliseconds since the epoch. */
  connectedAt: number | null;
  remoteCount: number;
  speakingIds: readonly string[];
  /** Only of the others; `isMuted` tells of the user. */
  mutedIds: readonly string[];
  /** The room's own words for each participant's connection. */
  quality: Readonly<Record<string, string>>;
};

export type HuddleStoreState = {
  /** The running call of each chat thread. */
  activeByThread: Readonly<Record<string, Huddle>>;
  call: CallState;
  /** Rings for the user now. */
  incoming: Huddle | null;
};

export const IDLE_CALL: CallState = {
  status: 'idle',
  huddleId: null,
  threadId: null,
  isMuted: false,
  error: null,
  connectedAt: null,
  remoteCount: 0,
  speakingIds: [],
  mutedIds: [],
  quality: {},
};

const EMPTY: HuddleStoreState = { activeByThread: {}, call: IDLE_CALL, incoming: null };

let state = EMPTY;
const listeners = createListeners<[]>();

const change = (changes: Partial<HuddleStoreState>) => {
  state = { ...state, ...changes };
  listeners.tell();
};

const changeCall = (changes: Partial<CallState>) => change({ call: { ...state.call, ...changes } });

const without = <Value>(record: Readonly<Record<string, Value>>, key: string) => {
  const { [key]: _removed, ...others } = record;
  return others;
};

/** All that this window knows of calls. A change makes a new state and tells the listeners at once. */
export const huddleStore = {
  getState: () => state,
  subscribe: listeners.add,
  upsertHuddle: (huddle: Huddle) => {
    const others = without(state.activeByThread, huddle.threadId);
    change({
      activeByThread: huddle.status === 'ACTIVE' ? { ...others, [huddle.threadId]: huddle } : others,
    });
  },
  clearThread: (threadId: string) => {
    if (threadId in state.activeByThread) {
      change({ activeByThread: without(state.activeByThread, threadId) });
    }
  },
  setCall: changeCall,
  setRemoteMuted: (mutedIds: readonly string[]) => changeCall({ mutedIds }),
  setQuality: (participantId: string, quality: string | null) => {
    const others = without(state.call.quality, participantId);
    changeCall({ quality: quality ? { ...others, [participantId]: quality } : others });
  },
  resetCall: (error: string | null = null) => change({ call: { ...IDLE_CALL, error } }),
  setIncoming: (incoming: Huddle | null) => change({ incoming }),
  reset: () => change(EMPTY),
};

export const isOnCall = ({ call, incoming }: HuddleStoreState) => call.status !== 'idle' || incoming !== null;

holdAlertsDuringCalls(() => isOnCall(state));
