import type { InboxUnreadCount } from '@morvela/contract/inbox';
import { store } from '../store/store.ts';
import { createListeners } from '../realtime/listeners.ts';
import { createPendingRun, jitter } from '../realtime/pendingRun.ts';
import { inboxApi } from './inboxApi.ts';

const INBOX_MIN_REFRESH_GAP_MS = 20_000;

const listeners = createListeners<[]>();
/** Not by the clock, which may be put right at any time. */
let lastRefreshAt = -Infinity;

/** Hears that the inbox has new content, at most every 20 seconds. Answers the function that ends it. */
export const onInboxChanged = listeners.add;

const tellListeners = createPendingRun(
  () => {
    lastRefreshAt = performance.now();
    listeners.tell();
  },
  () => Math.max(jitter(), lastRefreshAt + INBOX_MIN_REFRESH_GAP_MS - performance.now()),
);

export const signalInboxChanged = () => {
  if (!listeners.isEmpty()) tellListeners();
};

export const applyUnreadCount = ({ firmId, total, byChannel }: { firmId?: string } & InboxUnreadCount) => {
  if (typeof total !== 'number') return;
  if (firmId && firmId !== store.getState().auth.user?.activeFirmId) return;
  signalInboxChanged();
  store.dispatch(
    inboxApi.util.updateQueryData('getUnreadCount', undefined, count => {
      count.total = total;
      count.byChannel = byChannel ?? {};
    }),
  );
};
