type Text = string | null | undefined;

/*
 * People's days are reckoned in India, so their times are read and shown by the clock there, whatever the clock of this
 * machine is set to. India has one time zone and no summer time.
 */
const INDIA = '+05:30';
const INDIA_AHEAD_MS = 5.5 * 3_600_000;

/** "2025-03-05T09:05" for a moment, or nothing where there is none to read. */
export const clockInIndia = (moment: Text) => {
  const ms = Date.parse(moment ?? '');
  return Number.isNaN(ms) ? '' : new Date(ms + INDIA_AHEAD_MS).toISOString().slice(0, 16);
};

/** The moment at which that clock shows "YYYY-MM-DDTHH:mm". */
export const localDateTimeToIso = (clock: Text) => {
  const ms = Date.parse(`${clock}${INDIA}`);
  return Number.isNaN(ms) ? undefined : new Date(ms).toISOString();
};

export const todayInIndia = () => clockInIndia(new Date().toISOString()).slice(0, 10);
