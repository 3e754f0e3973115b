import type { AttendanceDashboard } from '@morvela/contract/attendance';
import { and, asc, eq, gte, lte } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import { todayInIndia } from '../firms/today.ts';
import type { Member } from '../http/member.ts';
import { members } from '../users/userTables.ts';
import { type AttendanceDay, attendanceDays } from './attendanceTables.ts';
import { departments, employees, leaveRequests } from './staffTables.ts';
import { isCounted, hrRecord, isStanding, joinedDay, readCalendar } from './workforce.ts';
import { isDayOver, minutesBetween } from './workingDay.ts';

/** How one day went, or goes. */
export const getAttendanceDashboard = (member: Member, date?: string): Promise<AttendanceDashboard> =>
  inFirm(member, async tx => {
    const now = new Date();
    const today = todayInIndia(now);
    const day = date ?? today;
    const [people, away, calendar] = await Promise.all([
      tx
        .select({
          userId: members.userId,
          department: departments.name,
          scheduleId: employees.workScheduleId,
          attendance: attendanceDays,
        })
        .from(members)
        .leftJoin(employees, hrRecord)
        .leftJoin(
          departments,
          and(eq(departments.firmId, members.firmId), eq(departments.id, employees.departmentId)),
        )
        .leftJoin(
          attendanceDays,
          and(
            eq(attendanceDays.firmId, members.firmId),
            eq(attendanceDays.userId, members.userId),
            eq(attendanceDays.day, day),
          ),
        )
        .where(and(isCounted(member), lte(joinedDay, day)))
        .orderBy(asc(departments.name)),
      tx
        .select({ userId: leaveRequests.userId })
        .from(leaveRequests)
        .where(and(isStanding(member), lte(leaveRequests.firstDay, day), gte(leaveRequests.lastDay, day))),
      readCalendar(tx, member, day, day),
    ]);
    const onLeave = new Set(away.map(({ userId }) => userId));
    const rows = people.map(({ userId, department, scheduleId, attendance }) => {
      const schedule = calendar.scheduleOf(scheduleId);
      const isExpected = calendar.isWorkingDay(day, schedule) && !onLeave.has(userId);
      const isOver = isDayOver(schedule, day, now);
      return {
        department: department ?? 'No department',
        attendance: attendance?.checkInAt ? attendance : undefined,
        isOnLeave: onLeave.has(userId),
        isAbsent: isExpected && isOver,
        isAwaited: isExpected && day === today && !isOver,
      };
    });
    const present = rows.flatMap(({ attendance }) => attendance ?? []);
    const worked = present.flatMap(attendance => workedSoFar(attendance, day === today ? now : null));
    return {
      ...countAttendance(rows, day < today),
      attendancePercentage: percentage(present.length, rows.length),
      workingFromHome: present.filter(({ status }) => status === 'WORK_FROM_HOME').length,
      averageWorkedMinutes: Math.round(worked.reduce((sum, one) => sum + one, 0) / (worked.length || 1)),
      byDepartment: Object.entries(Object.groupBy(rows, ({ department }) => department)).map(
        ([department, team = []]) => Object.assign(countAttendance(team, day < today), { department }),
      ),
    };
  });

type PersonsDay = {
  attendance: AttendanceDay | undefined;
  isOnLeave: boolean;
  isAbsent: boolean;
  isAwaited: boolean;
};

const countAttendance = (people: PersonsDay[], isPast: boolean) => {
  // Whoever comes in on a day of leave or rest is there.
  const missing = people.filter(({ attendance }) => !attendance);
  const present = people.flatMap(({ attendance }) => attendance ?? []);
  return {
    totalEmployees: people.length,
    presentToday: present.length,
    onLeave: missing.filter(({ isOnLeave }) => isOnLeave).length,
    absentToday: missing.filter(({ isAbsent }) => isAbsent).length,
    notYetCheckedIn: missing.filter(({ isAwaited }) => isAwaited).length,
    lateToday: present.filter(({ lateByMinutes }) => lateByMinutes > 0).length,
    // Until midnight somebody may still be at work.
    missingCheckouts: isPast ? present.filter(({ checkOutAt }) => !checkOutAt).length : 0,
  };
};

const percentage = (part: number, whole: number) => (whole === 0 ? 0 : Math.round((part / whole) * 100));

const workedSoFar = ({ workedMinutes, checkInAt, breakMinutes }: AttendanceDay, now: Date | null) => {
  if (workedMinutes !== null) return [workedMinutes];
  return now && checkInAt ? [Math.max(0, minutesBetween(checkInAt, now) - breakMinutes)] : [];
};
