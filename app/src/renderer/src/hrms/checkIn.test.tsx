import { fakeBackend, refuse } from '../testing/fakeBackend.ts';
import type { AttendanceToday } from '@morvela/contract/attendance';
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { ConfigProvider } from 'antd';
import { Provider } from 'react-redux';
import { MemoryRouter } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';
import { credentialsReceived } from '../session/authSlice.ts';
import { authUser } from '../testing/people.ts';
import { AttendanceStatusControl } from './AttendanceStatusControl.tsx';
import { CheckInPrompt } from './CheckInPrompt.tsx';

const MARKS = 'hrms:attendance:mark';

const today = {
  date: '2025-03-05',
  hrmsEnabled: true,
  isWorkingDay: true,
  canCheckIn: true,
  canCheckOut: false,
  schedule: { startTime: '09:30', endTime: '18:30' },
} as AttendanceToday;

const attendance = { checkInAt: '2025-03-05T04:00:00Z' } as AttendanceToday['attendance'];
const previousOpenDay = {
  date: '2025-03-04',
  checkInAt: '2025-03-04T04:00:00Z',
  activityTracked: true,
  activeMinutes: 370,
  idleMinutes: 40,
};

const show = async (
  view: React.ReactNode,
  { userId = 'asha', permissions = [MARKS], answers = {} as Record<string, unknown> },
) => {
  const sent = fakeBackend({ 'GET /hrms/attendance/today': today, ...answers });
  const user = authUser(userId, { role: { permissions } });
  store.dispatch(credentialsReceived({ accessToken: 'access', user }));
  render(
    <Provider store={store}>
      <ConfigProvider theme={{ token: { motion: false } }}>
        <MemoryRouter>{view}</MemoryRouter>
      </ConfigProvider>
    </Provider>,
  );
  await act(async () => Promise.all(store.dispatch(baseApi.util.getRunningQueriesThunk())));
  return sent;
};

const leave = () => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
};

afterEach(() => {
  leave();
  localStorage.clear();
  vi.unstubAllEnvs();
});

const press = async (name: string) => userEvent.click(await screen.findByRole('button', { name }));

test('people check in from the title bar; a refusal stays in view until the next attempt', async () => {
  vi.stubEnv('TZ', 'Asia/Kolkata');
  let day = today;
  let isRefused = true;
  const sent = await show(<AttendanceStatusControl />, {
    answers: {
      'GET /hrms/attendance/today': () => day,
      'POST /hrms/attendance/check-in': () => {
        if (isRefused) return refuse(409, 'The office is closed.');
        day = { ...today, canCheckIn: false, canCheckOut: true, attendance };
        return attendance;
      },
    },
  });
  await press('Not Checked In');
  await press('Check in');
  await screen.findByText('The office is closed.', { selector: '[role=alert] *' });

  isRefused = false;
  await press('Check in');
  await screen.findByRole('button', { name: 'Checked In 09:30' });
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  const bodies = sent.filter(({ name }) => name.startsWith('POST')).map(({ body }) => body);
  expect(bodies).toEqual([{ source: 'DESKTOP' }, { source: 'DESKTOP' }]);
});

test.each<[string, Partial<AttendanceToday>, string[], string]>([
  ['may not', {}, [], 'You do not have permission to mark your own attendance.'],
  [
    'have a holiday',
    { canCheckIn: false, holidayName: 'Holi' },
    [MARKS],
    'Today is Holi, so there is nothing to check in to.',
  ],
])('people who %s read why there is no checking in', async (_why, changes, permissions, reason) => {
  const answers = { 'GET /hrms/attendance/today': { ...today, ...changes } };
  await show(<AttendanceStatusControl />, { permissions, answers });
  await press('Not Checked In');
  await screen.findByText(reason);
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Check in' }).disabled).toBe(true);
});

test.each<[string, Partial<AttendanceToday>, string | null]>([
  ['an ordinary morning', {}, 'Start your day'],
  ['HR switched off', { hrmsEnabled: false }, null],
  ['approved leave', { onLeave: 'Sick leave' }, null],
  ['a day already begun', { canCheckIn: false, attendance }, null],
  ['yesterday never ended', { canCheckIn: false, attendance, previousOpenDay }, 'One thing to sort out'],
  ['leave, and yesterday never ended', { onLeave: 'Sick leave', previousOpenDay }, 'Start your day'],
])('%s: the prompt says %j', async (_when, changes, title) => {
  await show(<CheckInPrompt />, { answers: { 'GET /hrms/attendance/today': { ...today, ...changes } } });
  expect(screen.queryByRole('dialog')?.querySelector('.ant-modal-title')?.textContent ?? null).toBe(title);
});

test('who never marks attendance is not even looked up', async () => {
  expect(await show(<CheckInPrompt />, { permissions: [] })).toEqual([]);
});

test('a prompt put aside stays away for that person and that day', async () => {
  await show(<CheckInPrompt />, {});
  await press('Not now');
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  leave();
  await show(<CheckInPrompt />, {});
  expect(screen.queryByRole('dialog')).toBeNull();
  leave();
  await show(<CheckInPrompt />, { userId: 'imran' });
  expect(screen.getByRole('dialog')).toBeDefined();
  leave();
  await show(<CheckInPrompt />, {
    answers: { 'GET /hrms/attendance/today': { ...today, date: '2025-03-06' } },
  });
  expect(screen.getByRole('dialog')).toBeDefined();
});

test('a check-in that did not get through is told where it was made', async () => {
  await show(<CheckInPrompt />, {});
  await press('Check in now');
  expect((await screen.findByRole('alert')).textContent).toBe('Something went wrong. Please try again.');
});

test('working from home is declared at check-in', async () => {
  const sent = await show(<CheckInPrompt />, { answers: { 'POST /hrms/attendance/check-in': attendance } });
  await userEvent.click(screen.getByRole('combobox', { name: 'Where are you today?' }));
  await userEvent.click(await screen.findByText('Working from home'));
  await press('Check in now');
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  expect(sent.find(({ name }) => name.startsWith('POST'))?.body).toEqual({
    source: 'DESKTOP',
    declaredStatus: 'WORK_FROM_HOME',
  });
});
