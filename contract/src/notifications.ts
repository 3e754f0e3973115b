import { z } from 'zod';
import { flag } from './query.ts';
import { exactText, instant } from './texts.ts';

export type NotificationCategory =
  | 'TASK'
  | 'LEAVE'
  | 'ATTENDANCE'
  | 'EMPLOYEE'
  | 'ROLE'
  | 'SYSTEM'
  | 'CIRCLE'
  | 'FORUM';

/** A notice to one person of a firm, as the list gives it. */
export type NotificationRecord = {
  id: string;
  /** A `NotificationCategory`; screens show others like SYSTEM. */
  category: string;
  type: string;
  title: string;
  body: string | null;
  /** A route of the screens, with its query. */
  linkPath: string | null;
  createdAt: string;
  /** Null or absent while unread. */
  readAt?: string | null;
};

/** `latestAt` moves later whenever a notification is created for the person. */
export type UnreadStatus = { unread: number; latestAt: string | null };

/** `createdAfter` itself is left out. */
export const notificationsQuery = z.object({
  limit: z.coerce.number().int().min(1).max(100).default(15),
  unreadOnly: flag.default(false),
  createdAfter: instant.optional(),
});
export type NotificationsQuery = z.infer<typeof notificationsQuery>;

export const unreadCountQuery = z.object({ category: exactText(50).optional() });

/** What the list of notifications says about itself. */
export type NotificationListMeta = { total: number; unread: number };

const minuteOfDay = z.int().min(0).max(1439).nullable();
const categories = z.array(exactText(50)).max(50);

/** Changes only what it names. */
export const notificationPreferencesBody = z
  .object({
    pausedUntil: instant.nullable(),
    quietStartMin: minuteOfDay,
    quietEndMin: minuteOfDay,
    timezone: exactText(100).min(1),
    desktopMuted: categories,
    pushMuted: categories,
  })
  .partial();
export type NotificationPreferencesBody = z.infer<typeof notificationPreferencesBody>;

/** Of one person, for every device and firm. */
export type NotificationPreferences = {
  /** Grows with every change. */
  revision: number;
  /** Until then, desktop alerts and ringing are held. */
  pausedUntil: string | null;
  /** Quiet hours, in minutes after midnight in `timezone`; off when either is null or both are equal. */
  quietStartMin: number | null;
  quietEndMin: number | null;
  timezone: string;
  desktopMuted: string[];
  pushMuted: string[];
  /** Types whose desktop alerts nothing holds or mutes. */
  mandatoryTypes: string[];
};
