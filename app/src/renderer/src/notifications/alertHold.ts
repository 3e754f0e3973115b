import type { NotificationPreferences, NotificationRecord } from '@morvela/contract/notifications';
import { store } from '../store/store.ts';
import { notificationsApi } from './notificationsApi.ts';

const minuteFormat = (timeZone: string) =>
  new Intl.DateTimeFormat('en-GB', { hour: '2-digit', minute: '2-digit', hourCycle: 'h23', timeZone });

/** The minute of the day on the clocks of a time zone; of UTC when nobody knows the zone. */
export const minutesInZone = (now: Date, timezone: string): number => {
  let format;
  try {
    format = minuteFormat(timezone);
  } catch {
    format = minuteFormat('UTC');
  }
  const [hour = 0, minute = 0] = format.format(now).split(':').map(Number);
  return hour * 60 + minute;
};

export const inQuietHours = (
  { quietStartMin: start, quietEndMin: end, timezone }: NotificationPreferences,
  now: Date,
): boolean => {
  if (start === null || end === null || start === end) return false;
  const minute = minutesInZone(now, timezone);
  return start < end ? start <= minute && minute < end : minute >= start || minute < end;
};

/** Whether the user wants no desktop alerts at this moment. */
export const isHeldOnDesktop = (preferences: NotificationPreferences | undefined, now: Date): boolean => {
  if (!preferences) return false;
  const { pausedUntil } = preferences;
  return (pausedUntil !== null && Date.parse(pausedUntil) > now.getTime()) || inQuietHours(preferences, now);
};

let isInCall = () => false;

/** Whoever talks to a colleague is not told of anything else. Calls stand above the notifications, and say it themselves. */
export const holdAlertsDuringCalls = (inCall: () => boolean) => {
  isInCall = inCall;
};

type Alert = Pick<NotificationRecord, 'type' | 'category'>;

/** Some things are told whatever the person has chosen, such as a change of their rights. */
export const isMutedOnDesktop = (
  preferences: NotificationPreferences | undefined,
  { type, category }: Alert,
  now: Date,
) => {
  if (preferences?.mandatoryTypes.includes(type)) return false;
  return isInCall() || preferences?.desktopMuted.includes(category) || isHeldOnDesktop(preferences, now);
};

/** Calls neither ring nor alert while this is true. */
export const isCallAlertHeld = (now = new Date()): boolean =>
  isHeldOnDesktop(notificationsApi.endpoints.getNotificationPreferences.select()(store.getState()).data, now);
