const MINUTES_PER_DAY = 1440;
const STEP_MIN = 30;
const MINUTE_MS = 60_000;
const TOMORROW_HOUR = 8;

const PAUSE_MINUTES = { '30m': 30, '1h': 60, '4h': 240 };
export const PAUSE_CHOICES = ['30m', '1h', '4h', 'tomorrow'] as const;
export type PauseChoice = (typeof PAUSE_CHOICES)[number];

export const pauseEnd = (choice: PauseChoice, now: Date) =>
  choice === 'tomorrow'
    ? new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1, TOMORROW_HOUR)
    : new Date(now.getTime() + PAUSE_MINUTES[choice] * MINUTE_MS);

const TIME = { hour: 'numeric', minute: '2-digit' } as const;

/** The time alone for today, with its weekday for any other day. */
export const formatPauseEnd = (until: Date, now: Date, locale: string) => {
  const isToday = until.toDateString() === now.toDateString();
  return until.toLocaleString(locale, isToday ? TIME : { weekday: 'short', ...TIME });
};

/** A minute of the day, as clocks show it. */
export const formatMinutes = (minutes: number, locale: string) =>
  new Date(minutes * MINUTE_MS).toLocaleTimeString(locale, { ...TIME, timeZone: 'UTC' });

export const halfHourOptions = (locale: string) =>
  Array.from({ length: MINUTES_PER_DAY / STEP_MIN }, (_, index) => ({
    value: String(index * STEP_MIN),
    label: formatMinutes(index * STEP_MIN, locale),
  }));
