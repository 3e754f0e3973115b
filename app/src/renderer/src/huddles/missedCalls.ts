import { focusAndOpen } from '../chat/openThread.ts';
import { threadPersonName } from '../chat/threadList.ts';
import { inboxTexts } from '../locales/enInbox.ts';
import { isCallAlertHeld } from '../notifications/alertHold.ts';
import { noteMissedAlertShown, wasMissedAlertShown } from '../notifications/missedAlerts.ts';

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
