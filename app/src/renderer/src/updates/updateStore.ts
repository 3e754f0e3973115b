import type { UpdateState, UpdateStatus } from '../../../shared/hostChannels.ts';
import { createListeners } from '../realtime/listeners.ts';

/** The host's status as the screens show it; `ready` is a finished download. */
export type UpdateStatusSnapshot = {
  status: Exclude<UpdateStatus, 'downloaded'> | 'ready';
  pendingVersion: string | null;
};

let snapshot: UpdateStatusSnapshot = { status: 'idle', pendingVersion: null };
let isConnected = false;
let hasPush = false;
const listeners = createListeners<[]>();

const toSnapshot = ({ status, version }: UpdateState): UpdateStatusSnapshot => ({
  status: status === 'downloaded' ? 'ready' : status,
  pendingVersion: version ?? null,
});

const apply = (next: UpdateStatusSnapshot) => {
  if (next.status === snapshot.status && next.pendingVersion === snapshot.pendingVersion) return;
  snapshot = next;
  listeners.tell();
};

const connect = async () => {
  const updates = window.api?.updates;
  if (isConnected || !updates) return;
  isConnected = true;
  updates.onStatus?.(state => {
    hasPush = true;
    apply(toSnapshot(state));
  });
  // Covers a status that the host sent before anyone listened here. A push is always newer.
  const state = await updates.getState?.();
  if (state && !hasPush) apply(toSnapshot(state));
};

export const subscribe = (listener: () => void) => {
  const stop = listeners.add(listener);
  void connect();
  return stop;
};

export const getSnapshot = () => snapshot;

export const check = async () => {
  const checkForUpdates = window.api?.updates?.checkForUpdates;
  if (!checkForUpdates) return;
  apply({ ...snapshot, status: 'checking' });
  apply(toSnapshot(await checkForUpdates()));
};

/** The host quits and installs only when it holds a finished download. */
export const restart = () => void window.api?.updates?.restart?.();
