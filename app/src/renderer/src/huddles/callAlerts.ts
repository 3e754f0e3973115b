import { focusAndOpen } from '../chat/openThread.ts';
import { threadPersonName } from '../chat/threadList.ts';
import { inboxTexts } from '../locales/enInbox.ts';
import { isCallAlertHeld } from '../notifications/alertHold.ts';
import { noteMissedAlertShown, wasMissedAlertShown } from '../notifications/missedAlerts.ts';

const { t } = inboxTexts;

/** On the desktop, where there are notifications. A click opens the conversation. */
const notifyOfCall = (threadId: string, title: string, options: NotificationOptions) => {
  if (!('Notification' in window)) return null;
  const alert = new Notification(title, options);
  alert.addEventListener('click', () => {
    alert.close();
    focusAndOpen(threadId);
  });
  return alert;
};

export const notifyIncomingHuddle = (threadId: string, huddleId: string) => {
  const name = threadPersonName(threadId);
  const [title, body] = name
    ? [t('huddle.callingTitle', { name }), t('huddle.callingBody')]
    : [t('huddle.incomingTitle'), t('huddle.incomingBody')];
  return notifyOfCall(threadId, title, { body, tag: `huddle-${huddleId}` });
};

export const notifyMissedHuddle = (threadId: string) => {
  if (wasMissedAlertShown(threadId) || isCallAlertHeld()) return;
  const name = threadPersonName(threadId);
  const title = name ? t('huddle.missedFrom', { name }) : t('huddle.missedGeneric');
  if (notifyOfCall(threadId, title, { body: t('huddle.missedBody') })) noteMissedAlertShown(threadId);
};
