import {
  addMonthsClamped,
  dayCount,
  isPlausibleJoiningDate,
  joiningDateBounds,
  monthRange,
  shiftDay,
  shiftMonth,
  weekdayOf,
} from '@morvela/contract/dayKeys';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { initialCorrectionDate, todayKey } from './dayKeys.ts';
import { localDateTimeToIso } from './firmClock.ts';
import { formatDateTime, formatDayKey, formatDayKeyShort, formatMinutes, formatTime } from './formats.ts';

// Just after midnight in India, while London still has the day before.
beforeEach(() => vi.useFakeTimers({ now: new Date('2025-06-14T19:00:00Z') }));
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test.each(['Asia/Kolkata', 'America/New_York'])('a calendar day is the same in %s', zone => {
  vi.stubEnv('TZ', zone);
  expect([shiftDay('2025-03-01', -1), shiftDay('2025-12-31', 1)]).toEqual(['2025-02-28', '2026-01-01']);
  expect(weekdayOf('2025-06-01')).toBe(0);
  expect([dayCount('2025-03-29', '2025-03-31'), dayCount('2025-03-02', '2025-03-01')]).toEqual([3, 0]);
  expect(['2024-02', '2025-12'].map(month => monthRange(month).to)).toEqual(['2024-02-29', '2025-12-31']);
  expect([shiftMonth('2025-12', 1), shiftMonth('2025-01', -1)]).toEqual(['2026-01', '2024-12']);
  expect([addMonthsClamped('2025-08-31', 6), addMonthsClamped('2025-03-15', -3)]).toEqual([
    '2026-02-28',
    '2024-12-15',
  ]);
  expect([formatDayKey('2025-03-05T23:00'), formatDayKeyShort('2025-03-05')]).toEqual([
    '05 Mar 2025',
    '05 Mar',
  ]);
});

test.each(['Asia/Kolkata', 'America/New_York'])('today is the firm’s in %s', zone => {
  vi.stubEnv('TZ', zone);
  expect(todayKey()).toBe('2025-06-15');
  expect([initialCorrectionDate('2025-06-14'), initialCorrectionDate('2025-06-16')]).toEqual([
    '2025-06-14',
    '2025-06-15',
  ]);
  expect(joiningDateBounds(todayKey())).toEqual({ min: '1965-06-15', max: '2025-12-15' });
  expect(['1965-06-15', '1900-02-10'].map(day => isPlausibleJoiningDate(day, todayKey()))).toEqual([
    true,
    false,
  ]);
});

test.each(['Asia/Kolkata', 'America/New_York'])('times are those of the firm’s clock in %s', zone => {
  vi.stubEnv('TZ', zone);
  expect(formatTime('2025-03-04T18:35:00Z')).toBe('00:05');
  expect(formatDateTime('2025-03-04T18:35:00Z')).toBe('05 Mar 2025, 00:05');
  expect(localDateTimeToIso('2025-03-05T09:30')).toBe('2025-03-05T04:00:00.000Z');
  expect([formatTime('soon'), formatDayKey(''), formatMinutes(undefined)]).toEqual(['—', '—', '—']);
  expect([125, 0, -5].map(formatMinutes)).toEqual(['2h 05m', '0h 00m', '0h 00m']);
  expect(formatDayKey('2025-13-45')).toBe('2025-13-45');
});
