import type { WorkSchedule } from '@morvela/contract/hrms';
import type { Tx } from '../database/database.ts';
import { addDays, todayInIndia } from '../firms/today.ts';
import { attendanceDays } from '../hrms/attendanceTables.ts';
import { leaveRequests, leaveTypes } from '../hrms/leaveTables.ts';
import { departments, employees, holidays, workSchedules } from '../hrms/staffTables.ts';
import { STANDARD_SCHEDULE } from '../hrms/workforce.ts';
import { gradeDay, isWorkingDay } from '../hrms/workingDay.ts';
import type { Demo, DemoFirm } from './demoData.ts';

const DAYS_BACK = 100;

type Habits = { department: string; joined: string; arrives: string; leaves: string; isAtHome?: boolean };

const TEAM: Record<string, Habits> = {
  anjali: { department: 'Partners', joined: '2004-04-01', arrives: '10:05', leaves: '19:10' },
  raghav: { department: 'Partners', joined: '2006-07-03', arrives: '09:35', leaves: '18:40' },
  meera: { department: 'Tax & GST', joined: '2014-06-16', arrives: '09:25', leaves: '18:45' },
  imran: { department: 'Tax & GST', joined: '2019-08-05', arrives: '09:30', leaves: '19:20' },
  karthik: { department: 'Tax & GST', joined: '2024-05-20', arrives: '09:40', leaves: '18:30' },
  divya: {
    department: 'Company law',
    joined: '2021-02-15',
    arrives: '09:15',
    leaves: '18:20',
    isAtHome: true,
  },
  pooja: { department: 'Audit', joined: '2025-07-01', arrives: '09:35', leaves: '18:35' },
};

/** They are asked to when they open the application today. */
const YET_TO_CHECK_IN = new Set(['anjali', 'meera', 'pooja']);

const LEAVE_TYPES = [
  { code: 'CASUAL', name: 'Casual leave', colorHex: '#3B82F6' },
  { code: 'SICK', name: 'Sick leave', colorHex: '#F59E0B' },
  { code: 'EARNED', name: 'Earned leave', colorHex: '#10B981' },
];

const LEAVE = [
  { who: 'divya', type: 'CASUAL', from: -1, to: 1, reason: 'My sister’s wedding in Thrissur' },
  { who: 'pooja', type: 'SICK', from: -19, to: -17, reason: 'Fever' },
  { who: 'raghav', type: 'EARNED', from: -45, to: -38, reason: 'Family holiday' },
];

const HOLIDAYS = [
  ['01-26', 'Republic Day'],
  ['05-01', 'Maharashtra Day'],
  ['08-15', 'Independence Day'],
  ['10-02', 'Gandhi Jayanti'],
  ['12-25', 'Christmas'],
] as const;

/** One firm keeps attendance: the last months, and a day that one of its people never ended. */
export const addDemoAttendance = async (tx: Tx, { sharma }: Demo) => {
  const schedule = { ...STANDARD_SCHEDULE, workingDays: [1, 2, 3, 4, 5, 6] };
  await addCalendar(tx, sharma, schedule);
  await addStaff(tx, sharma);
  await addLeave(tx, sharma);
  const begun = daysSoFar(sharma, schedule).filter(({ checkInAt }) => checkInAt <= new Date());
  await tx.insert(attendanceDays).values(begun);
};

const addCalendar = async (tx: Tx, { firmId }: DemoFirm, { workingDays }: WorkSchedule) => {
  await tx.insert(workSchedules).values({ firmId, workingDays, isDefault: true });
  const year = Number(todayInIndia().slice(0, 4));
  const days = [year - 1, year, year + 1].flatMap(one =>
    HOLIDAYS.map(([day, name]) => ({ day: `${one}-${day}`, name })),
  );
  await tx.insert(holidays).values(days.map(day => Object.assign(day, { firmId })));
};

const addStaff = async (tx: Tx, { firmId, userIds }: DemoFirm) => {
  const names = [...new Set(Object.values(TEAM).map(({ department }) => department))];
  const added = await tx
    .insert(departments)
    .values(names.map(name => ({ firmId, name })))
    .returning();
  await tx.insert(employees).values(
    Object.entries(TEAM).map(([key, { department, joined }]) => ({
      firmId,
      userId: userIds[key] ?? '',
      departmentId: added.find(({ name }) => name === department)?.id,
      joinedDay: joined,
    })),
  );
};

const addLeave = async (tx: Tx, { firmId, userIds }: DemoFirm) => {
  const types = await tx
    .insert(leaveTypes)
    .values(LEAVE_TYPES.map(type => Object.assign({ firmId }, type)))
    .returning();
  await tx.insert(leaveRequests).values(
    LEAVE.map(({ who, type, from, to, reason }) => ({
      firmId,
      userId: userIds[who] ?? '',
      leaveTypeId: types.find(({ code }) => code === type)?.id ?? '',
      firstDay: addDays(todayInIndia(), from),
      lastDay: addDays(todayInIndia(), to),
      reason,
      status: 'APPROVED' as const,
    })),
  );
};

const isFree = (day: string) => HOLIDAYS.some(([holiday]) => day.endsWith(holiday));
const isAway = (who: string, daysAgo: number) =>
  LEAVE.some(leave => leave.who === who && -daysAgo >= leave.from && -daysAgo <= leave.to);

const daysSoFar = ({ firmId, userIds }: DemoFirm, schedule: WorkSchedule) =>
  Array.from({ length: DAYS_BACK }, (_day, index) => index).flatMap(daysAgo => {
    const day = addDays(todayInIndia(), -daysAgo);
    if (!isWorkingDay(schedule, day) || isFree(day)) return [];
    return Object.entries(TEAM).flatMap(([who, habits], index) => {
      const chance = scatter(daysAgo * 31 + index * 7);
      const isToCome = daysAgo === 0 && YET_TO_CHECK_IN.has(who);
      if (isToCome || isAway(who, daysAgo) || chance > 0.97) return [];
      return [{ firmId, userId: userIds[who] ?? '', day, ...workedDay(schedule, day, who, habits, chance) }];
    });
  });

/** The same numbers from 0 to 1 at every start, without a pattern that shows. */
const scatter = (seed: number) => {
  const value = Math.sin(seed) * 10_000;
  return value - Math.floor(value);
};

const workedDay = (schedule: WorkSchedule, day: string, who: string, habits: Habits, chance: number) => {
  const momentOf = (time: string, minutesLater: number) =>
    new Date(Date.parse(`${day}T${time}:00+05:30`) + minutesLater * 60_000);
  const checkInAt = momentOf(habits.arrives, Math.round(chance * 40 - 20));
  const isAtHome = habits.isAtHome && new Date(day).getUTCDay() === 5;
  const declared = isAtHome ? ('WORK_FROM_HOME' as const) : null;
  const begun = { checkInAt, checkOutAt: null, breakMinutes: 0, declared };
  const checkOutAt = momentOf(habits.leaves, Math.round(30 - chance * 75));
  const isOpen = checkOutAt > new Date() || (who === 'imran' && isLastWorkingDay(schedule, day));
  const times = isOpen ? begun : { ...begun, checkOutAt, breakMinutes: 35 + Math.round(chance * 25) };
  return { ...times, ...gradeDay(schedule, times) };
};

const isLastWorkingDay = (schedule: WorkSchedule, day: string) => {
  const today = todayInIndia();
  for (let next = addDays(day, 1); next < today; next = addDays(next, 1))
    if (isWorkingDay(schedule, next) && !isFree(next)) return false;
  return true;
};
