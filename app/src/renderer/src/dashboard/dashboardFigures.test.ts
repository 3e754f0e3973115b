import type { DashboardStats } from '@morvela/contract/dashboard';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { TriageTask } from '../tasks/taskRecords.ts';
import { getAssigneeMeta } from '../users/assigneeMeta.ts';
import { toHighPriorityTasks, toServerHighPriorityTasks } from './highPriorityTasks.ts';
import { toPenaltyRowView } from './penalty/penaltyRowView.ts';
import { toFallbackTaskKpis, toServerTaskKpis, toTaskMetrics } from './taskKpis.ts';
import { toServerTeamBandwidth, toTeamBandwidth } from './teamBandwidth.ts';

beforeEach(() => vi.useFakeTimers({ now: new Date('2025-03-05T06:00:00Z') }));
afterEach(() => vi.useRealTimers());

const stats: DashboardStats = {
  openTasks: 300,
  overdueTasks: 1,
  criticalTasks: 30,
  clientsWithOpenTasks: 12,
  openTasksByPriority: { CRITICAL: 30, HIGH: 150, MEDIUM: 100, LOW: 20 },
};

const task = (id: string, rest: Partial<TriageTask> = {}) =>
  ({
    id,
    title: id,
    client: '-',
    status: 'inProgress',
    priority: 'low',
    due: 'Mar 9 · 4d left',
    dueState: 'normal',
    ...rest,
  }) as TriageTask;

const sharesOf = (openTasks: number) =>
  toTaskMetrics(toServerTaskKpis({ ...stats, openTasks })!).map(({ count, percent }) => [count, percent]);

test('the shares of open tasks', () => {
  expect(sharesOf(300)).toEqual([
    [300, 100],
    [1, 0],
    [30, 10],
    [150, 50],
  ]);
  expect(sharesOf(0)).toEqual([
    [0, 0],
    [1, 0],
    [30, 0],
    [150, 0],
  ]);
});

test.each([
  ['a negative count', { criticalTasks: -1 }],
  ['a text', { openTasks: '300' }],
  ['no priorities', { openTasksByPriority: undefined }],
])('%s makes all of the server’s figures unusable', (_what, wrong) => {
  expect(toServerTaskKpis({ ...stats, ...wrong } as DashboardStats)).toBeUndefined();
});

test('figures of the loaded tasks leave out what is finished, and tasks without a client', () => {
  const kpis = toFallbackTaskKpis([
    task('1', { client: 'Rao Mills', priority: 'critical', dueState: 'overdue' }),
    task('2', { client: 'Rao Mills', priority: 'high' }),
    task('3'),
    task('4', { client: 'Sen & Co', priority: 'critical', status: 'done' }),
  ]);
  expect(kpis).toEqual({
    criticalCount: 1,
    highCount: 1,
    overdueStats: { count: 1, totalOpen: 3, percentage: 33 },
    clientsWithActiveTasks: 1,
  });
});

const row = (id: string, priority: 'CRITICAL' | 'HIGH' | 'LOW', dueDate: string | null) => ({
  id,
  title: id,
  priority,
  dueDate,
  assignedTo: null,
});

test('what is due first comes first, then what matters more; tasks without a date come last', () => {
  const rows = toServerHighPriorityTasks([
    row('undated', 'HIGH', null),
    row('undated critical', 'CRITICAL', null),
    row('later', 'CRITICAL', '2025-03-31'),
    row('today', 'HIGH', '2025-03-05'),
    row('today critical', 'CRITICAL', '2025-03-05'),
  ]);
  expect(rows.map(({ id, due, dueState }) => [id, due, dueState])).toEqual([
    ['today critical', 'Mar 5', 'soon'],
    ['today', 'Mar 5', 'soon'],
    ['later', 'Mar 31', 'normal'],
    ['undated critical', 'No deadline', 'normal'],
    ['undated', 'No deadline', 'normal'],
  ]);
});

test('of the loaded tasks, one of low priority counts only when it is due soon', () => {
  const rows = toHighPriorityTasks(
    [
      task('low, in four days'),
      task('low, tomorrow', { due: 'Mar 6 · 1d left', dueState: 'upcoming', assignedToUserId: 'asha' }),
      task('medium', { priority: 'medium' }),
      task('critical, done', { priority: 'critical', status: 'caDone' }),
    ],
    id => getAssigneeMeta(id, id),
  );
  expect(rows.map(({ id, due, assignee }) => [id, due, assignee.initials])).toEqual([
    ['low, tomorrow', 'Mar 6', 'AS'],
    ['medium', 'Mar 9', 'UN'],
  ]);
});

test('how busy people are: measured by the server, else by their open tasks', () => {
  const person = { userId: 'u', name: 'Asha Rao' };
  const load = (tasksAssigned: number, utilization?: number) =>
    toServerTeamBandwidth([{ ...person, tasksAssigned, utilization }])[0]?.utilization;
  expect([load(7, 130), load(7, -5), load(7, 49.6), load(7), load(25), load(7, NaN)]).toEqual([
    100, 0, 50, 35, 100, 35,
  ]);
  const team = toTeamBandwidth(
    [person, { userId: 'v', name: 'Imran' }],
    [task('1', { assignedToUserId: 'u' }), task('2', { assignedToUserId: 'v', status: 'closed' })],
  );
  expect(team.map(({ name, taskCount, utilization }) => [name, taskCount, utilization])).toEqual([
    ['Imran', 0, 0],
    ['Asha Rao', 1, 5],
  ]);
});

test.each([
  [{ daysOverdue: 1, accrued: 50 }, '₹50', 'accrued', '1 day overdue'],
  [{ dueDate: '2025-03-09' }, '₹900', 'projected', 'Due in 4 days'],
  [{ dueDate: '2025-03-04' }, '₹900', 'projected', 'Due today'],
  [{ dueDate: 'soon', isQuantified: false, accrued: 500 }, 'Interest', 'interest', 'Due today'],
])('a penalty with %j reads %s, %s, %s', (given, amount, kind, dueText) => {
  const row = {
    taskId: 't',
    title: 'GSTR-3B',
    accrued: 0,
    projected: 900,
    isQuantified: true,
    daysOverdue: 0,
    dueDate: '2025-03-05',
    source: 'RULE',
    reason: '',
  } as const;
  expect(toPenaltyRowView({ ...row, ...given })).toMatchObject({ amount, kind, dueText });
});
