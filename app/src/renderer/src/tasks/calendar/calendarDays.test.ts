import dayjs from 'dayjs';
import { expect, test } from 'vitest';
import { aTask } from '../../testing/task.ts';
import { mapToTriageTask } from '../taskMappers.ts';
import { calendarHeading, dayKey, moveDay, tasksByDay, weekNumber, weeksOfMonth } from './calendarDays.ts';

test.each([
  ['2026-06-10', '2026-06-01', '2026-07-12'],
  ['2026-02-10', '2026-01-26', '2026-03-08'],
  ['2027-02-10', '2027-02-01', '2027-03-14'],
])('the month of %s fills six weeks, from %s to %s', (day, first, last) => {
  const weeks = weeksOfMonth(dayjs(day));
  expect([weeks.length, weeks.flat().length]).toEqual([6, 42]);
  expect([weeks[0]![0]!, weeks[5]![6]!].map(dayKey)).toEqual([first, last]);
});

test.each([
  ['2026-12-28', 53],
  ['2025-12-29', 1],
])('the week of Monday %s is number %d', (monday, number) => {
  expect(weekNumber(dayjs(monday))).toBe(number);
});

test.each([
  ['2025-03-05', 'Day', 'March 5, 2025'],
  ['2025-03-09', 'Week', 'Mar 3 - 9, 2025'],
  ['2025-04-02', 'Week', 'Mar 31 - Apr 6, 2025'],
  ['2026-01-01', 'Week', 'Dec 29 - Jan 4, 2026'],
  ['2025-03-05', 'Month', 'March 2025'],
  ['2025-03-05', 'Year', '2025'],
] as const)('%s by %s is headed %s', (day, view, heading) => {
  expect(calendarHeading(dayjs(day), view)).toBe(heading);
});

test('a month has no day beyond its last', () => {
  expect(dayKey(moveDay(dayjs('2027-01-31'), 'Month', 1))).toBe('2027-02-28');
});

const task = (id: string, status: string, dueDate: string | null = null) =>
  mapToTriageTask(aTask({ id, status, dueDate }));

test('a day shows first what is not begun; what is due at no time shows nowhere', () => {
  const days = tasksByDay([
    task('other', 'NOT_A_TASK', '2027-01-05T09:00:00'),
    task('done', 'COMPLETED', '2027-01-05T09:00:00'),
    task('begun', 'REVIEW', '2027-01-05T23:59:00'),
    task('new', 'PENDING', '2027-01-05T00:00:00'),
    task('newer', 'PENDING', '2027-01-05T09:00:00'),
    task('undated', 'PENDING'),
  ]);
  expect([...days.keys()]).toEqual(['2027-01-05']);
  const shown = days.get('2027-01-05')?.map(({ id }) => id);
  expect(shown).toEqual(['new', 'newer', 'begun', 'done', 'other']);
});
