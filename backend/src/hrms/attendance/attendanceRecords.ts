import type { AttendanceCalendar, AttendanceQuery } from '@morvela/contract/attendance';
import { daysBetween, monthRange } from '@morvela/contract/dayKeys';
import { and, eq, type SQL, sql } from 'drizzle-orm';
import { inFirm, type Tx } from '../../database/database.ts';
import { lastPageOf } from '../../database/lastPageOf.ts';
import type { Member } from '../../http/member.ts';
import { members } from '../../users/userTables.ts';
import { hrRecord, isOnRolls, isSeenBy } from '../workforce.ts';
import { inWords } from '../workingDay.ts';
import { type PersonDay, readPersonDays, toAttendanceRecord } from './personDays.ts';

/** What is recorded about the people whom somebody sees, days of leave among it: the latest day first, then by name. */
export const listAttendance = (member: Member, { from, to, userId, page, limit }: AttendanceQuery) =>
  inFirm(member, async tx => {
    const isSeen = and(isSeenBy(member, 'attendance'), userId ? eq(members.userId, userId) : undefined);
    const days = await countRecords(tx, member, isSeen, from, to);
    const total = days.reduce((sum, { records }) => sum + records, 0);
    const before = (page - 1) * limit;
    let passed = 0;
    // Only the days that the page shows are read.
    const shown = days.filter(({ records }) => {
      passed += records;
      return passed > before && passed - records < before + limit;
    });
    const [last, first] = [shown[0]?.day, shown.at(-1)?.day];
    const found = first && last ? await readPersonDays(tx, member, isSeen, first, last) : [];
    const passedBefore = days.reduce(
      (sum, { day, records }) => (last && day > last ? sum + records : sum),
      0,
    );
    return {
      data: found
        .filter(({ recorded, leaveTypeName }) => recorded ?? leaveTypeName)
        .sort((one, other) => other.date.localeCompare(one.date))
        .slice(before - passedBefore, before - passedBefore + limit)
        .map(toAttendanceRecord),
      meta: { total, page, limit, lastPage: lastPageOf(total, limit) },
    };
  });

/** How much there is on each day, the latest first. */
const countRecords = async (
  tx: Tx,
  { firmId }: Member,
  isSeen: SQL | undefined,
  from: string,
  to: string,
) => {
  const { rows } = await tx.execute<{ day: string; records: number }>(sql`
    select day::text, count(*)::int as records from (
      select day, user_id from attendance_days where firm_id = ${firmId} and day between ${from} and ${to}
      union all
      select distinct d.day, d.user_id from leave_days d
      join leave_requests r on r.firm_id = d.firm_id and r.id = d.leave_request_id
        and r.status in ('APPROVED', 'CANCELLATION_REQUESTED')
      join members on members.firm_id = d.firm_id and members.user_id = d.user_id
      left join employees on ${hrRecord}
      where d.firm_id = ${firmId} and d.day between ${from} and ${to} and ${isOnRolls(sql`d.day`)}
        and not exists (select from attendance_days a
          where a.firm_id = d.firm_id and a.user_id = d.user_id and a.day = d.day)
    ) recorded
    where user_id in (select user_id from members where ${isSeen})
    group by day order by day desc`);
  return rows;
};

/** A month of one's own, with all its days. */
export const getAttendanceCalendar = (member: Member, month: string): Promise<AttendanceCalendar> =>
  inFirm(member, async tx => {
    const { from, to } = monthRange(month);
    const own = await readPersonDays(tx, member, eq(members.userId, member.userId), from, to);
    const dayOf = new Map(own.map(day => [day.date, day]));
    const summary: AttendanceCalendar['summary'] = {};
    for (const { status } of own) if (status) summary[status] = (summary[status] ?? 0) + 1;
    const total = (minutesOf: (day: PersonDay) => number | null | undefined) =>
      own.reduce((sum, day) => sum + (minutesOf(day) ?? 0), 0);
    return {
      days: daysBetween(from, to).map(date => toCalendarDay(date, dayOf.get(date))),
      summary,
      totalWorkedMinutes: total(day => day.workedMinutes),
      totalBreakMinutes: total(day => day.breakMinutes),
      totalOvertimeMinutes: total(day => day.recorded?.overtimeMinutes),
      totalActiveMinutes: Math.round(total(day => day.recorded?.activeSeconds) / 60),
      totalIdleMinutes: Math.round(total(day => day.recorded?.idleSeconds) / 60),
    };
  });

const toCalendarDay = (date: string, day: PersonDay | undefined) => ({
  date,
  status: day?.status,
  isStatusChosen: day?.recorded?.isStatusChosen,
  checkInAt: day?.recorded?.checkInAt?.toISOString(),
  checkOutAt: day?.recorded?.checkOutAt?.toISOString(),
  workedDuration: day?.workedMinutes === undefined ? undefined : inWords(day.workedMinutes),
  breakMinutes: day?.breakMinutes,
  holidayName: day?.holidayName,
  leaveTypeName: day?.leaveTypeName,
});
