import type { NoticeSyncRun } from '@morvela/contract/clients';
import dayjs from 'dayjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { formatSyncTimestamp, getNoticeUrgency, latestRuns } from './noticeFormats.ts';

// Seconds and days count here, so none may pass meanwhile.
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test.each([
  [-1, 'danger'],
  [3, 'danger'],
  [4, 'attention'],
  [10, 'attention'],
  [11, 'success'],
])('a response due in %i days is marked %s', (days, tone) => {
  expect(getNoticeUrgency(dayjs().add(days, 'day').format('YYYY-MM-DD'))).toEqual({ tone, days });
});

test.each([
  [59, 'just now'],
  [3600, '1 hr ago'],
  [24 * 3600 - 60, '23 hr ago'],
  [7 * 24 * 3600 - 60, '6d ago'],
])('a visit %i seconds ago was %s', (seconds, text) => {
  expect(formatSyncTimestamp(dayjs().subtract(seconds, 'second').toISOString())).toBe(text);
});

const run = (portal_type: string, completed_at?: string) => ({ portal_type, completed_at }) as NoticeSyncRun;

test('the newest ended visit to each portal counts', () => {
  const runs = [
    run('INCOME_TAX', '2027-01-01'),
    run('GST'),
    run('GST', '2026-12-30'),
    run('GST', '2026-12-31'),
  ];
  expect(latestRuns(runs)).toEqual([run('GST', '2026-12-31'), run('INCOME_TAX', '2027-01-01')]);
});
