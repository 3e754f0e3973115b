import { focusAndOpen } from '../chat/openThread.ts';
import { threadPersonName } from '../chat/threadList.ts';
import { inboxTexts } from '../locales/enInbox.ts';
import { isCallAlertHeld } from '../notifications/alertHold.ts';

/** The server's notification of the same call must not alert a second time. */
const MISSED_ALERT_WINDOW_MS = 300_000;

const shownAt = new Map<string, number>();

export const noteMissedAlertShown = (threadId: string, now = Date.now()) => {
  for (const [thread, time] of shownAt) if (now - time > MISSED_ALERT_WINDOW_MS) shownAt.delete(thread);
  shownAt.set(threadId, now);
};

export const wasMissedAlertShown = (threadId: string | null, now = Date.now()): boolean => {
  const time = threadId ? shownAt.get(threadId) : undefined;
  return time !== undefined && now - time <= MISSED_ALERT_WINDOW_MS;
};

/** Tells the user on the desktop that they missed a call. A click opens the conversation. */
export const notifyMissedHuddle = (threadId: string) => {
  if (wasMissedAlertShown(threadId) || isCallAlertHeld() || !('Notification' in window)) return;
  const { t } = inboxTexts;
  const name = threadPersonName(threadId);
  const alert = new Notification(name ? t('huddle.missedFrom', { name }) : t('huddle.missedGeneric'), {
    body: t('huddle.missedBody'),
  });
  alert.addEventListener('click', () => {
    alert.close();
    focusAndOpen(threadId);
  });
  noteMissedAlertShown(threadId);
};
