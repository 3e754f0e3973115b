import type { ActivityWindowBody } from '@morvela/contract/attendance';
import { and, eq, sql } from 'drizzle-orm';
import { inFirm } from '../../database/database.ts';
import { todayInIndia } from '../../firms/today.ts';
import type { Member } from '../../http/member.ts';
import { attendanceDays } from '../attendanceTables.ts';
import { readHrmsSettings } from '../hrmsSettings.ts';
import { takeTurnForDays } from './markAttendance.ts';

/**
 * Adds a measured stretch to the day that its person has begun. A stretch that comes again, or while HR doesn't measure,
 * is taken and left out: nobody at the desk could do anything about it. The last one arrives just after the check-out.
 */
export const recordActivity = (member: Member, window: ActivityWindowBody) =>
  inFirm(member, async tx => {
    const { firmId, userId } = member;
    await takeTurnForDays(tx, firmId, userId);
    const isToday = and(
      eq(attendanceDays.firmId, firmId),
      eq(attendanceDays.userId, userId),
      eq(attendanceDays.day, todayInIndia()),
    );
    const [settings, [day]] = await Promise.all([
      readHrmsSettings(tx, member),
      tx.select().from(attendanceDays).where(isToday),
    ]);
    const [start, end] = [new Date(window.windowStartedAt), new Date(window.windowEndedAt)];
    const isRepeat = day?.measuredUntil && start < day.measuredUntil;
    if (!settings.hrmsEnabled || !settings.activityTrackingEnabled || !day?.checkInAt || isRepeat)
      return null;
    // A machine that slept may have measured more than the stretch, or the day, holds.
    const dayLeft =
      (Date.now() - day.checkInAt.getTime()) / 1000 - (day.activeSeconds ?? 0) - (day.idleSeconds ?? 0);
    const most = Math.max(0, Math.round(Math.min((end.getTime() - start.getTime()) / 1000 + 1, dayLeft)));
    const active = Math.min(window.activeSeconds, most);
    const idle = Math.min(window.idleSeconds, most - active);
    await tx
      .update(attendanceDays)
      .set({
        activeSeconds: sql`coalesce(${attendanceDays.activeSeconds}, 0) + ${active}`,
        idleSeconds: sql`coalesce(${attendanceDays.idleSeconds}, 0) + ${idle}`,
        measuredUntil: end,
      })
      .where(isToday);
    return null;
  });
