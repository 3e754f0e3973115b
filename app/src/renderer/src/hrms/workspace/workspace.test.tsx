import type { AttendanceCalendar, BreakStatus } from '@morvela/contract/attendance';
import type { LeaveRequest } from '@morvela/contract/leave';
import { act, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { store } from '../../store/store.ts';
import { choose, leaveTab, press, rowOf, showTab } from '../testing/showTab.tsx';
import { BreakControls } from './BreakControls.tsx';
import { countdown, shortMinutes } from './breakFormats.ts';
import { MyWorkspaceTab } from './MyWorkspaceTab.tsx';

beforeEach(() => {
  vi.stubEnv('TZ', 'Asia/Kolkata');
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-03-05T06:00:00Z') });
});
afterEach(() => {
  leaveTab();
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

const calendar: AttendanceCalendar = {
  days: [
    { date: '2027-03-04', status: 'PRESENT', checkInAt: '2027-03-04T04:00:00Z', breakMinutes: 30 },
    { date: '2027-03-05' },
    { date: '2027-03-06' },
  ],
  summary: { PRESENT: 1 },
  totalWorkedMinutes: 545,
  totalBreakMinutes: 0,
  totalOvertimeMinutes: 0,
  totalActiveMinutes: 0,
  totalIdleMinutes: 0,
};
const leave = {
  id: 'r1',
  leaveTypeName: 'Casual leave',
  startDate: '2027-03-10',
  endDate: '2027-03-10',
  totalDays: 0.5,
  status: 'APPROVED',
} as LeaveRequest;

const show = (permissions: string[]) =>
  showTab(<MyWorkspaceTab />, {
    permissions,
    answers: {
      'GET /hrms/attendance/calendar': calendar,
      'GET /hrms/attendance/today': { attendance: calendar.days[0] },
      'GET /hrms/attendance/corrections': [],
      'GET /hrms/attendance/correction-reasons': ['FORGOT_CHECK_OUT'],
      'GET /hrms/leave/balances': [],
      'GET /hrms/leave/requests': [leave],
      'GET /hrms/config/leave-policy': { isAvailable: false },
      'POST /hrms/attendance/corrections': {},
      'PUT /hrms/leave/requests/r1/cancel': leave,
    },
  });

const day = async (date: string) =>
  screen.findByRole<HTMLButtonElement>('button', { name: new RegExp(date) });

const pickCheckOut = async (part: string, option: string) => {
  await userEvent.type(screen.getAllByLabelText(part).at(-1) as Element, option);
  const options = await screen.findAllByText(option, { selector: '.ant-select-item-option *' });
  await userEvent.click(options.at(-1) as Element);
};

test('a click on a day that has been asks for its correction', async () => {
  const sent = show(['hrms:attendance:correction.request']);
  expect((await day('06 Mar 2027')).disabled).toBe(true);
  await userEvent.click(await day('04 Mar 2027: Present · In 09:30'));
  await press('Submit request');
  await screen.findByText(/^Request at least one change/);

  await pickCheckOut('Hour', '06');
  await pickCheckOut('Minute', '15');
  await pickCheckOut('AM or PM', 'PM');
  // A time of either kind will do.
  await waitFor(() => expect(screen.getByLabelText('Check-in time').getAttribute('aria-invalid')).toBeNull());
  await choose('Reason type', 'Forgot to check out');
  const explanation = 'I left for a client in Pune and forgot to check out.';
  await userEvent.click(screen.getByLabelText(/Explanation/));
  await userEvent.paste(`  ${explanation} `);
  await press('Submit request');
  await waitFor(() =>
    expect(sent.find(({ name }) => name.startsWith('POST'))?.body).toEqual({
      date: '2027-03-04',
      requestedCheckOutAt: '2027-03-04T12:45:00.000Z',
      reasonCategory: 'FORGOT_CHECK_OUT',
      reason: explanation,
    }),
  );
});

test('whoever may edit their own days gets the day as it stands', async () => {
  show(['hrms:attendance:manage.own', 'hrms:attendance:correction.request']);
  // Not before it is known what stands there.
  const edit = await screen.findByRole<HTMLButtonElement>('button', { name: 'Edit attendance' });
  await waitFor(() => expect(edit.disabled).toBe(false));
  await userEvent.click(edit);
  await screen.findByText('Edit my attendance');
  expect(screen.getByLabelText<HTMLInputElement>('Break (minutes)').value).toBe('30');
  expect(screen.queryByRole('button', { name: 'Request correction' })).toBeNull();
  await screen.findByText('My attendance corrections');
});

test('approved leave is cancelled with a reason, and with the manager’s consent', async () => {
  const sent = show([]);
  await userEvent.click((await rowOf('10 Mar 2027')).getByRole('button', { name: 'Cancel' }));
  await screen.findByText(/your manager has to agree/);
  await userEvent.type(screen.getByLabelText(/Why are you cancelling/), 'Postponed');
  await press('Cancel leave');
  await waitFor(() =>
    expect(sent.find(({ name }) => name.startsWith('PUT'))?.body).toEqual({ reason: 'Postponed' }),
  );
});

test('a break counts down to the end of its allowance, and is then looked at once', async () => {
  expect([0, -5, 59.6, 65].map(shortMinutes)).toEqual(['0m', '0m', '1h 00m', '1h 05m']);
  expect([countdown(5_400_000, 0, 9e9), countdown(5000, 0, 0)]).toEqual(['90:00', '00:00']);

  vi.useFakeTimers({ now: new Date('2027-03-05T06:00:00Z') });
  const breaks = {
    isOnBreak: true,
    allowanceMinutes: 60,
    consumedMinutes: 55,
    totalMinutes: 55,
    remainingMinutes: 5,
    overrunMinutes: 0,
    isWarning: true,
    isExhausted: false,
    canStart: false,
    autoEndAt: '2027-03-05T06:05:00Z',
    sessions: [],
  } satisfies BreakStatus;
  const settle = vi.fn<() => void>();
  render(
    <Provider store={store}>
      <BreakControls breaks={breaks} autoEndEnabled onSettle={settle} />
    </Provider>,
  );
  screen.getByText('Your break allowance runs out in 5m — your clock restarts automatically after that.');
  await act(async () => vi.advanceTimersByTime(1000));
  expect(screen.getByRole('timer').textContent).toBe('04:59');
  await act(async () => vi.advanceTimersByTime(400_000));
  expect(screen.getByRole('timer').textContent).toBe('00:00');
  expect(settle).toHaveBeenCalledTimes(1);
});
