import { shiftDay, weekdayOf } from '@morvela/contract/dayKeys';
import type { AttendanceTrendPoint } from '@morvela/contract/attendance';
import { morvelaColors } from '@morvela/ui';
import { twoDigits } from '../../formatters/clock.ts';

export type DayRange = { from: string; to: string };
export type RangePreset = 'week' | 'month' | 'quarter';

/** From the start of the current week, month or quarter until today. Weeks start on Monday. */
export const presetRange = (preset: RangePreset, today: string): DayRange => {
  const [year, month] = today.split('-').map(Number) as [number, number];
  const quarterStart = month - ((month - 1) % 3);
  const from = {
    week: shiftDay(today, -((weekdayOf(today) + 6) % 7)),
    month: `${today.slice(0, 7)}-01`,
    quarter: `${year}-${twoDigits(quarterStart)}-01`,
  }[preset];
  return { from, to: today };
};

export const isValidRange = ({ from, to }: DayRange) => from !== '' && to !== '' && from <= to;

/** The lines of the trend, in the order in which they are drawn and listed. */
export const SERIES = [
  { key: 'active', label: 'Active', color: morvelaColors.success },
  { key: 'onTime', label: 'On time', color: morvelaColors.primary },
  { key: 'late', label: 'Late', color: morvelaColors.warning },
  { key: 'early', label: 'Left early', color: '#0891b2' },
  { key: 'onLeave', label: 'On leave', color: '#7c3aed' },
  { key: 'absent', label: 'Absent', color: morvelaColors.danger },
] as const;
export type SeriesKey = (typeof SERIES)[number]['key'];

/** Working days with people, without the unrecorded ones at either end; one in between stays as a gap. */
export const plottableTrend = (trend: AttendanceTrendPoint[]) => {
  const points = trend.filter(point => point.isWorkingDay && point.headcount > 0);
  const first = points.findIndex(point => point.hasRecord);
  return first < 0 ? points : points.slice(first, points.findLastIndex(point => point.hasRecord) + 1);
};

/** The positions of recorded points that follow each other, run by run. */
export const recordedSegments = (points: Pick<AttendanceTrendPoint, 'hasRecord'>[]) => {
  const segments: number[][] = [];
  points.forEach(({ hasRecord }, position) => {
    if (!hasRecord) return;
    if (points[position - 1]?.hasRecord) segments.at(-1)?.push(position);
    else segments.push([position]);
  });
  return segments;
};

/** At most four even steps up to the peak, in whole people. */
export const gridValues = (peak: number) => {
  const steps = Math.min(peak, 4);
  return Array.from({ length: steps + 1 }, (_, step) => Math.round((peak / steps) * step));
};

/** Every how many points there is room for a date. */
export const labelEvery = (pointCount: number, width: number) =>
  Math.max(1, Math.ceil(pointCount / Math.max(4, Math.floor(width / 90))));
