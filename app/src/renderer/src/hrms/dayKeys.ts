import type { Dayjs } from 'dayjs';
import { todayDate, toISODate } from '../formatters/dates.ts';

/*
 * A day key "YYYY-MM-DD" and a month key "YYYY-MM" are calendar dates, not moments: they are reckoned with in UTC,
 * so that no time zone moves them. Only today's date comes from the machine's own calendar.
 */
export const JOINING_DATE_MAX_YEARS_PAST = 60;
export const JOINING_DATE_MAX_MONTHS_FUTURE = 6;

const DAY_MS = 86_400_000;

const utcKey = (ms: number) => new Date(ms).toISOString().slice(0, 10);

/** Year, month from 0, and day. */
const partsOf = (key: string) => {
  const [year = NaN, month = 1, day = 1] = key.split('-').map(Number);
  return [year, month - 1, day] as const;
};

export const todayKey = todayDate;

export const isFutureDayKey = (day: string) => day > todayKey();

/** A correction is about a day that has been. */
export const initialCorrectionDate = (preselected?: string) =>
  preselected && !isFutureDayKey(preselected) ? preselected : todayKey();

export const shiftDay = (day: string, days: number) => utcKey(Date.parse(day) + days * DAY_MS);

/** 0 is Sunday. */
export const weekdayOf = (day: string) => new Date(day).getUTCDay();

/** From the first day to the last, both counted. */
export const dayCount = (first: string, last: string) =>
  Math.floor((Date.parse(last) - Date.parse(first)) / DAY_MS) + 1;

export const monthKey = (day = todayKey()) => day.slice(0, 7);

export const shiftMonth = (month: string, months: number) => {
  const [year, index] = partsOf(month);
  return utcKey(Date.UTC(year, index + months)).slice(0, 7);
};

export const monthRange = (month: string) => {
  const [year, index] = partsOf(month);
  return { from: `${month}-01`, to: utcKey(Date.UTC(year, index + 1, 0)) };
};

/** The same day of another month, or that month's last day where it is shorter. */
export const addMonthsClamped = (day: string, months: number) => {
  const { to } = monthRange(shiftMonth(monthKey(day), months));
  const sameDay = `${monthKey(to)}${day.slice(7)}`;
  return sameDay < to ? sameDay : to;
};

export const joiningDateBounds = (today = todayKey()) => ({
  min: `${Number(today.slice(0, 4)) - JOINING_DATE_MAX_YEARS_PAST}${today.slice(4)}`,
  max: addMonthsClamped(today, JOINING_DATE_MAX_MONTHS_FUTURE),
});

export const isPlausibleJoiningDate = (date: string, today = todayKey()) => {
  const day = date.slice(0, 10);
  const { min, max } = joiningDateBounds(today);
  return min <= day && day <= max;
};

/** What a date picker holds. */
export const toDayKey = (picked: Dayjs | null | undefined) => (picked ? toISODate(picked) : '');
