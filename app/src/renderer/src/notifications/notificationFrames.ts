import type { NotificationRecord } from '@morvela/contract/notifications';
import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';
import { createListeners } from '../realtime/listeners.ts';
import { createPendingRun, jitter } from '../realtime/pendingRun.ts';
import { notificationsApi } from './notificationsApi.ts';
import { frameTouchesCategory, parseUnreadStatusFrame, readIdsOf } from './parseNotificationFrame.ts';

const MAX_PENDING_ALERTS = 10;
const FORUM = 'FORUM';

const listeners = createListeners<[NotificationRecord[]]>();

/** Hears of new notifications, the latest first. Answers the function that ends it. */
export const onIncomingNotifications = listeners.add;

/** Frames that arrive within one delay are applied together. */
type Batch = {
  /** Its counts replace those of the frames before it. */
  latestFrame: unknown;
  alerts: NotificationRecord[];
  touchesForum: boolean;
};

const EMPTY: Batch = { latestFrame: null, alerts: [], touchesForum: false };
let batch = EMPTY;

const classify = (frame: unknown) =>
  parseUnreadStatusFrame(frame, store.getState().auth.user?.activeFirmId ?? null);

const refreshForumBadge = (unread: number, touchesForum: boolean) => {
  if (unread === 0) {
    store.dispatch(notificationsApi.util.updateQueryData('getUnreadCountByCategory', FORUM, () => 0));
  } else if (touchesForum) {
    store.dispatch(baseApi.util.invalidateTags([{ type: 'Notification', id: FORUM }]));
  }
};

const applyBatch = ({ latestFrame, alerts, touchesForum }: Batch) => {
  const result = classify(latestFrame);
  if (result === 'ignore') return;
  if (result === 'refetch') {
    store.dispatch(baseApi.util.invalidateTags(['Notification']));
    return;
  }
  if (alerts.length > 0) listeners.tell(alerts);
  store.dispatch(
    notificationsApi.util.updateQueryData('getUnreadNotificationCount', undefined, () => result.status),
  );
  store.dispatch(baseApi.util.invalidateTags(['NotificationList']));
  refreshForumBadge(result.status.unread, touchesForum);
};

const applyPending = createPendingRun(() => {
  const due = batch;
  batch = EMPTY;
  applyBatch(due);
}, jitter);

/** A notification was created, or some were read on another device. */
export const applyNotificationFrame = (data: unknown) => {
  const result = classify(data);
  if (result === 'ignore') return;
  const alert = typeof result === 'object' ? result.notification : null;
  const readIds = readIdsOf(data);
  const alerts = batch.alerts.map(held =>
    readIds.includes(held.id) ? { ...held, readAt: new Date().toISOString() } : held,
  );
  batch = {
    latestFrame: data,
    alerts: alert ? [alert, ...alerts].slice(0, MAX_PENDING_ALERTS) : alerts,
    touchesForum: batch.touchesForum || frameTouchesCategory(data, FORUM),
  };
  applyPending();
};
