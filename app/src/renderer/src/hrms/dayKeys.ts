import type { Dayjs } from 'dayjs';
import { toISODate } from '../formatters/dates.ts';
import { todayInIndia } from './firmClock.ts';

/* Today is the firm's, as the backend counts it. All other reckoning with days stands in contract/dayKeys.ts. */

export const todayKey = todayInIndia;

export const isFutureDayKey = (day: string) => day > todayKey();

/** A correction is about a day that has been. */
export const initialCorrectionDate = (preselected?: string) =>
  preselected && !isFutureDayKey(preselected) ? preselected : todayKey();

export const monthKey = (day = todayKey()) => day.slice(0, 7);

/** What a date picker holds. */
export const toDayKey = (picked: Dayjs | null | undefined) => (picked ? toISODate(picked) : '');
