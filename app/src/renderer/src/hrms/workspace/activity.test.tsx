import { fakeBackend } from '../../testing/fakeBackend.ts';
import type { AttendanceToday } from '@morvela/contract/attendance';
import { act, cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { baseApi } from '../../requests/baseApi.ts';
import { credentialsReceived, sessionRevoked, unauthenticated } from '../../session/authSlice.ts';
import { store } from '../../store/store.ts';
import { authUser } from '../../testing/people.ts';
import { hrmsFeature } from '../hrmsFeature.ts';
import { REPORT_INTERVAL_MS } from './activityTracking.ts';
import { CheckInCard } from './CheckInCard.tsx';

const measured = {
  windowStartedAt: '2027-03-04T04:00:00.000Z',
  windowEndedAt: '2027-03-04T04:05:00.000Z',
  activeSeconds: 280,
  idleSeconds: 20,
};

const notYetIn = {
  date: '2027-03-04',
  hrmsEnabled: true,
  isWorkingDay: true,
  canCheckIn: true,
  canCheckOut: false,
  schedule: { name: 'Standard', startTime: '09:30', endTime: '18:30', expectedHours: 9 },
  breaks: { allowanceMinutes: 0, totalMinutes: 0, sessions: [] as unknown[] },
  activity: { enabled: true, idleThresholdSeconds: 600 },
} as AttendanceToday;
const attendance = { status: 'PRESENT', checkInAt: '2027-03-04T04:00:00Z' };
const atWork = { ...notYetIn, canCheckIn: false, canCheckOut: true, attendance } as AttendanceToday;
const gone = {
  ...atWork,
  canCheckOut: false,
  attendance: { ...attendance, checkOutAt: '2027-03-04T13:00:00Z' },
} as AttendanceToday;

let day: AttendanceToday;
/** What the host was asked for, in order. */
let asked: string[];
let collected: Promise<typeof measured>;

const signIn = (id: string) =>
  store.dispatch(credentialsReceived({ accessToken: `${id}-token`, user: authUser(id) }));

beforeEach(() => {
  // The testing library's own `waitFor` would look at intervals that stand still: here it has to be that of vitest.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  asked = [];
  collected = Promise.resolve(measured);
  const ask = async (name: string) => void asked.push(name);
  window.api = {
    activity: {
      start: async seconds => ask(`start ${seconds}`),
      collect: async () => {
        await ask('collect');
        return collected;
      },
      stop: async () => ask('stop'),
    },
  };
  signIn('asha');
});
afterEach(async () => {
  cleanup();
  await hrmsFeature.beforeLogout();
  delete window.api;
  store.dispatch(baseApi.util.resetApiState());
  vi.useRealTimers();
});

const showCard = async (now: AttendanceToday) => {
  day = now;
  const changeTo = (next: AttendanceToday) => () => {
    day = next;
    return next;
  };
  const sent = fakeBackend({
    'GET /hrms/attendance/today': () => day,
    'POST /hrms/attendance/check-in': changeTo(atWork),
    'POST /hrms/attendance/check-out': changeTo(gone),
    'POST /hrms/attendance/activity': {},
  });
  render(
    <Provider store={store}>
      <CheckInCard />
    </Provider>,
  );
  await screen.findByText(/^Standard · 09:30–18:30/);
  return () =>
    sent
      .filter(({ name }) => name.endsWith('/activity'))
      .map(({ headers, body }) => ({ by: headers.get('authorization'), body }));
};

const press = async (name: string) => userEvent.click(await screen.findByRole('button', { name }));
const byAsha = { by: 'Bearer asha-token', body: { source: 'DESKTOP', ...measured } };

test('activity is measured from check-in to check-out, and reported every few minutes', async () => {
  const reports = await showCard(notYetIn);
  expect(asked).toEqual([]);
  await press('Check in');
  await screen.findByRole('button', { name: 'Check out' });
  expect(asked).toEqual(['start 600']);

  await act(async () => vi.advanceTimersByTime(REPORT_INTERVAL_MS));
  await vi.waitFor(() => expect(reports()).toEqual([byAsha]));

  await press('Check out');
  await press('Confirm check out');
  await vi.waitFor(() => expect(asked).toEqual(['start 600', 'collect', 'collect', 'stop']));
  await vi.waitFor(() => expect(reports()).toEqual([byAsha, byAsha]));
});

test('a new threshold begins a new measurement, which the end of the old one leaves alone', async () => {
  await showCard(atWork);
  day = { ...atWork, activity: { enabled: true, idleThresholdSeconds: 120 } };
  await act(async () => store.dispatch(baseApi.util.invalidateTags(['HrmsAttendanceToday'])));
  await vi.waitFor(() => expect(asked).toEqual(['start 600', 'collect', 'start 120']));
  await act(async () => vi.advanceTimersByTime(REPORT_INTERVAL_MS));
  expect(asked).not.toContain('stop');
});

test('who signs out is booked what they worked, and the next person at the machine is not', async () => {
  const reports = await showCard(atWork);
  await hrmsFeature.beforeLogout();
  await vi.waitFor(() => expect(reports()).toEqual([byAsha]));
  await act(async () => store.dispatch(unauthenticated()));
  cleanup();
  expect(asked).toEqual(['start 600', 'collect', 'stop']);

  signIn('asha');
  const later = await showCard(atWork);
  const { promise, resolve: arrive } = Promise.withResolvers<typeof measured>();
  collected = promise;
  await act(async () => vi.advanceTimersByTime(REPORT_INTERVAL_MS));
  await act(async () => store.dispatch(sessionRevoked('Your access has ended')));
  cleanup();
  signIn('imran');
  await act(async () => arrive(measured));
  await vi.waitFor(() => expect(asked.at(-1)).toBe('stop'));
  expect(later()).toEqual([]);
});
