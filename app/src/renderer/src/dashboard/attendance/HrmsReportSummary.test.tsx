import { fakeBackend, refuse } from '../../testing/fakeBackend.ts';
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { baseApi } from '../../requests/baseApi.ts';
import { store } from '../../store/store.ts';
import { HrmsReportSummary } from './HrmsReportSummary.tsx';

const point = (date: string, active: number, hasRecord = true) => ({
  date,
  isWorkingDay: true,
  headcount: 8,
  hasRecord,
  active,
  onTime: active,
  late: 0,
  early: 0,
  onLeave: 0,
  absent: 8 - active,
});

const open = (answers: Record<string, unknown>) => {
  const sent = fakeBackend({ 'GET /hrms/config/settings': { hrmsEnabled: true }, ...answers });
  render(
    <Provider store={store}>
      <HrmsReportSummary />
    </Provider>,
  );
  return sent;
};

beforeEach(() => void vi.useFakeTimers({ now: new Date('2025-11-05T06:00:00Z'), toFake: ['Date'] }));
afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
  vi.useRealTimers();
});

test('the trend can be read as a table, with a gap where nothing was recorded', async () => {
  const trend = [point('2025-11-03', 6), point('2025-11-04', 0, false), point('2025-11-05', 7)];
  const sent = open({ 'GET /hrms/attendance/trend': trend });
  const rows = await screen.findAllByRole('row');
  expect(rows.map(row => [...row.children].slice(0, 2).map(cell => cell.textContent))).toEqual([
    ['Day', 'Active'],
    ['03 Nov', '6'],
    ['04 Nov', '—'],
    ['05 Nov', '7'],
  ]);

  await userEvent.click(screen.getByRole('button', { name: 'Chart legend' }));
  await userEvent.click(await screen.findByRole('button', { name: 'Active' }));
  expect(screen.queryByRole('columnheader', { name: 'Active' })).toBeNull();

  await userEvent.click(screen.getByRole('combobox', { name: 'Range' }));
  await userEvent.click(await screen.findByText('This quarter'));
  const asked = sent.filter(({ name }) => name.endsWith('/trend')).map(({ params }) => params.toString());
  expect(asked).toEqual(['from=2025-11-01&to=2025-11-05', 'from=2025-10-01&to=2025-11-05']);
});

test.each([
  ['nothing was recorded yet', [point('2025-11-05', 0, false)], 'No attendance data available yet'],
  ['nobody works', [], 'No working days in this range.'],
  ['the trend can’t be loaded', refuse(500), "Couldn't load the attendance trend."],
])('words take the chart’s place when %s', async (_when, trend, text) => {
  open({ 'GET /hrms/attendance/trend': trend });
  expect(await screen.findByText(text)).toBeDefined();
});
