import type { NotificationPreferences, NotificationPreferencesBody } from '@morvela/contract/notifications';
import { eq, sql } from 'drizzle-orm';
import { afterCommit, inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { publishInEveryFirm } from '../realtime/publish.ts';
import { notificationPreferences } from './notificationTable.ts';

/** Everybody must learn at once that they may do more, or less, than before. */
const MANDATORY_TYPES = ['PERMISSIONS_CHANGED'];

const UNCHANGED: NotificationPreferences = {
  revision: 0,
  pausedUntil: null,
  quietStartMin: null,
  quietEndMin: null,
  timezone: 'Asia/Kolkata',
  desktopMuted: [],
  pushMuted: [],
  mandatoryTypes: MANDATORY_TYPES,
};

export const getNotificationPreferences = (member: Member) =>
  inFirm(member, async tx => {
    const [stored] = await tx
      .select()
      .from(notificationPreferences)
      .where(eq(notificationPreferences.userId, member.userId));
    return stored ? toPreferences(stored) : UNCHANGED;
  });

/** All windows of the person follow at once. */
export const changeNotificationPreferences = (
  member: Member,
  { pausedUntil, ...body }: NotificationPreferencesBody,
) =>
  inFirm(member, async tx => {
    const changes = {
      ...body,
      ...(pausedUntil !== undefined && { pausedUntil: pausedUntil === null ? null : new Date(pausedUntil) }),
    };
    const [stored] = await tx
      .insert(notificationPreferences)
      .values({ ...changes, userId: member.userId })
      .onConflictDoUpdate({
        target: notificationPreferences.userId,
        set: { ...changes, revision: sql`${notificationPreferences.revision} + 1` },
      })
      .returning();
    if (!stored) throw new Error('The preferences were not stored');
    const preferences = toPreferences(stored);
    afterCommit(tx, () =>
      publishInEveryFirm(member.userId, { type: 'notification-preferences', data: preferences }),
    );
    return preferences;
  });

const toPreferences = (row: typeof notificationPreferences.$inferSelect): NotificationPreferences => ({
  revision: row.revision,
  pausedUntil: row.pausedUntil?.toISOString() ?? null,
  quietStartMin: row.quietStartMin,
  quietEndMin: row.quietEndMin,
  timezone: row.timezone,
  desktopMuted: row.desktopMuted,
  pushMuted: row.pushMuted,
  mandatoryTypes: MANDATORY_TYPES,
});
