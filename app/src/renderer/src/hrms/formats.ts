import { twoDigits } from '../formatters/clock.ts';
import { once } from '../formatters/once.ts';
import { clockInIndia } from './firmClock.ts';

type Text = string | null | undefined;

const NOT_RECORDED = '—';

const dayMonth = { day: '2-digit', month: 'short', timeZone: 'UTC' } as const;

// The first formatter of a window takes long to make, and the frame starts without one.
const short = once(() => new Intl.DateTimeFormat('en-IN', dayMonth));
const long = once(() => new Intl.DateTimeFormat('en-IN', { ...dayMonth, year: 'numeric' }));

/** By weekday number. */
export const WEEKDAY_SHORT = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'] as const;

/** By month number less one. */
export const MONTH_NAMES = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
] as const;

/** A day key is the same day in every time zone. An unreadable one stays as it came. */
const showDay = (day: Text, format: () => Intl.DateTimeFormat) => {
  if (!day) return NOT_RECORDED;
  const ms = Date.parse(day.slice(0, 10));
  return Number.isNaN(ms) ? day : format().format(ms);
};

/** Like 05 Mar 2025. */
export const formatDayKey = (day: Text) => showDay(day, long);

/** Like 05 Mar. */
export const formatDayKeyShort = (day: Text) => showDay(day, short);

/** The time of day "HH:mm" on the firm's clock, or nothing. */
export const isoToTimeOfDay = (moment: Text) => clockInIndia(moment).slice(11);

/** Like 09:05. */
export const formatTime = (moment: Text) => isoToTimeOfDay(moment) || NOT_RECORDED;

/** Like 05 Mar 2025, 09:05. */
export const formatDateTime = (moment: Text) => {
  const clock = clockInIndia(moment);
  return clock ? `${formatDayKey(clock)}, ${clock.slice(11)}` : NOT_RECORDED;
};

/** Like 7h 05m. */
export const formatMinutes = (minutes: number | null | undefined) => {
  if (minutes == null) return NOT_RECORDED;
  const whole = Math.max(0, Math.floor(minutes));
  return `${Math.floor(whole / 60)}h ${twoDigits(whole % 60)}m`;
};

export const pluralize = (count: number, singular: string, plural = `${singular}s`) =>
  `${count} ${count === 1 ? singular : plural}`;
