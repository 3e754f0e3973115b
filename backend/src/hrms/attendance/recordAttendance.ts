import type { RecordAttendanceBody } from '@morvela/contract/attendance';
import { inFirm } from '../../database/database.ts';
import { can, type Member } from '../../http/member.ts';
import { forbidden } from '../../http/refusals.ts';
import { requireHrms } from '../hrmsSettings.ts';
import { toAttendanceRecord } from './personDays.ts';
import { readPersonDay, refuseUnseen, takeDay, tellAboutDay, toDate, writeDay } from './writeDay.ts';

/** By hand, for oneself or for the people whom somebody sees: rights over others never include one's own day. */
export const recordAttendance = (member: Member, body: RecordAttendanceBody) =>
  inFirm(member, async tx => {
    const { userId, date, checkInAt, checkOutAt, ...written } = body;
    await requireHrms(tx, member);
    const isOwn = userId === member.userId;
    if (!can(member, isOwn ? 'hrms:attendance:manage.own' : 'hrms:attendance:edit'))
      throw forbidden(
        isOwn
          ? 'Please request a correction of your own attendance.'
          : 'You may only change your own attendance.',
      );
    if (!isOwn) await refuseUnseen(tx, member, userId);
    await writeDay(tx, member, await takeDay(tx, member, userId, date), {
      ...written,
      checkInAt: toDate(checkInAt),
      checkOutAt: toDate(checkOutAt),
    });
    const record = toAttendanceRecord(await readPersonDay(tx, member, userId, date));
    await tellAboutDay(
      tx,
      member,
      { userId, day: date },
      { type: 'ATTENDANCE_CORRECTED', outcome: 'Your attendance was changed for', body: body.reason },
    );
    return record;
  });
