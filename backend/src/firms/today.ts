const INDIA_AHEAD_MS = 5.5 * 3_600_000;

/** The calendar day in India, "YYYY-MM-DD", wherever the server stands. */
export const todayInIndia = (now = new Date()) =>
  new Date(now.getTime() + INDIA_AHEAD_MS).toISOString().slice(0, 10);

export const addDays = (day: string, days: number) =>
  new Date(Date.parse(day) + days * 86_400_000).toISOString().slice(0, 10);

/** A day of the calendar travels as its midnight in UTC. */
export const toInstant = (day: string | null) => day && `${day}T00:00:00.000Z`;

/** Midnight in India. */
export const startOfDayInIndia = (day: string) => new Date(Date.parse(day) - INDIA_AHEAD_MS);

/** What is due on a day is late once that day is over. */
export const endOfDayInIndia = (day: string) =>
  new Date(Date.parse(addDays(day, 1)) - INDIA_AHEAD_MS - 1000).toISOString();

/** A calendar day as people write it: "DD-MM-YYYY". */
export const toWrittenDay = (day: string) => day.split('-').toReversed().join('-');

/** "09:05" */
export const timeInIndia = (moment: Date) =>
  new Date(moment.getTime() + INDIA_AHEAD_MS).toISOString().slice(11, 16);

/** Minutes since midnight in India. */
export const minuteOfDayInIndia = (moment: Date) =>
  Math.floor(((moment.getTime() + INDIA_AHEAD_MS) % 86_400_000) / 60_000);
