import type { AttendanceTrendPoint } from '@morvela/contract/attendance';
import { expect, test } from 'vitest';
import { gridValues, labelEvery, plottableTrend, presetRange, recordedSegments } from './attendanceTrend.ts';

test.each([
  ['week', '2025-06-01', '2025-05-26'], // A Sunday.
  ['week', '2025-06-02', '2025-06-02'],
  ['month', '2025-11-05', '2025-11-01'],
  ['quarter', '2025-11-05', '2025-10-01'],
  ['quarter', '2025-03-31', '2025-01-01'],
] as const)('the current %s on %s began on %s', (preset, today, from) => {
  expect(presetRange(preset, today)).toEqual({ from, to: today });
});

/** A letter a day: r for recorded, u for unrecorded, h for a holiday, e for a day before anyone was employed. */
const trend = (days: string) =>
  days.split('').map((kind, index) => ({
    date: `2025-03-${index + 1}`,
    isWorkingDay: kind !== 'h',
    headcount: kind === 'e' ? 0 : 8,
    hasRecord: kind === 'r',
  })) as AttendanceTrendPoint[];

test.each([
  [
    'euhrrhrurru',
    6,
    [
      [0, 1, 2],
      [4, 5],
    ],
  ],
  ['hr', 1, [[0]]],
  ['uhu', 2, []],
  ['he', 0, []],
])('%s leaves %i days to plot, in the runs %j', (days, count, segments) => {
  const points = plottableTrend(trend(days));
  expect(points).toHaveLength(count);
  expect(recordedSegments(points)).toEqual(segments);
});

test('grid lines stand at whole people, and dates where they have room', () => {
  expect([10, 3, 1].map(gridValues)).toEqual([
    [0, 3, 5, 8, 10],
    [0, 1, 2, 3],
    [0, 1],
  ]);
  expect([labelEvery(22, 640), labelEvery(1, 640), labelEvery(22, 100)]).toEqual([4, 1, 6]);
});
