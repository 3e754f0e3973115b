import type { LeaveType } from '@morvela/contract/leave';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  type LeaveRequestValues,
  requestedDays,
  toContactDigits,
  toLeaveRequest,
  withLeaveTypeRules,
} from './leaveRequestForm.ts';

beforeEach(() => vi.useFakeTimers({ now: new Date('2027-03-10T06:00:00Z') }));
afterEach(() => vi.useRealTimers());

const casual = { id: 'casual', name: 'Casual leave', minNoticeDays: 1, requiresDocument: false } as LeaveType;
const sick = { id: 'sick', name: 'Sick leave', minNoticeDays: 0, requiresDocument: true } as LeaveType;
const long = { ...sick, id: 'long', documentRequiredAfterDays: 3 };

const request: LeaveRequestValues = {
  leaveTypeId: 'casual',
  startDate: '2027-03-11',
  endDate: '2027-03-12',
  dayPart: 'FULL_DAY',
  reason: 'A wedding',
  contactDuringLeave: '',
  documentKey: '',
};
const today = { startDate: '2027-03-10', endDate: '2027-03-10' };

test.each<[string, Partial<LeaveRequestValues>, Record<string, string[]>]>([
  ['tomorrow, with a day of notice', {}, {}],
  ['today', today, { startDate: ['Casual leave needs at least 1 day(s) of notice'] }],
  [
    'yesterday',
    { leaveTypeId: 'long', startDate: '2027-03-09' },
    { startDate: ['Leave cannot be applied for past dates'] },
  ],
  ['backwards', { endDate: '2027-03-10' }, { endDate: ['The end date cannot be before the start date'] }],
  [
    'half of two days',
    { dayPart: 'FIRST_HALF' },
    { dayPart: ['A half-day request must be for a single date'] },
  ],
  [
    'illness without a paper',
    { ...today, leaveTypeId: 'sick' },
    { documentKey: ['Please upload a supporting document for this leave type'] },
  ],
  ['a short illness, where only long ones need a paper', { ...today, leaveTypeId: 'long' }, {}],
  [
    'nothing filled in',
    { leaveTypeId: '', reason: ' ', contactDuringLeave: '98200' },
    {
      leaveTypeId: ['Choose a leave type'],
      reason: ['A reason is required'],
      contactDuringLeave: ['Contact number must be exactly 10 digits'],
    },
  ],
])('leave for %s', (_case, changes, refusals) => {
  const result = withLeaveTypeRules([casual, sick, long]).safeParse({ ...request, ...changes });
  const issues = Object.groupBy(result.error?.issues ?? [], ({ path }) => String(path[0]));
  expect(
    Object.fromEntries(Object.entries(issues).map(([field, all]) => [field, all?.map(one => one.message)])),
  ).toEqual(refusals);
});

test('days are counted with both ends, and numbers lose what isn’t dialled', () => {
  expect(requestedDays(request)).toBe(2);
  expect(requestedDays({ ...request, ...today, dayPart: 'SECOND_HALF' })).toBe(0.5);
  expect(requestedDays({ ...request, endDate: '2027-03-01' })).toBe(0);
  expect(['+91 98200 11201', '098200-11201', '98200 11201 55', 'none'].map(toContactDigits)).toEqual([
    '9820011201',
    '9820011201',
    '9820011201',
    '',
  ]);
});

test('a paper for another kind of leave is not sent along', () => {
  const values = { ...request, documentKey: 'paper' };
  expect(toLeaveRequest(values, casual).documentKey).toBeUndefined();
  expect(toLeaveRequest(values, sick).documentKey).toBe('paper');
});
