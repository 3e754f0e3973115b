import { addDays } from '../firms/today.ts';

const MONTHS = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'];
const WEEKDAYS = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];
const MONTH = `(${MONTHS.join('|')})[a-z]{0,6}`;

/** A day counts as a deadline only in a sentence that asks for something by then. */
const ASKING =
  /\b(by|before|until|till|within|latest|due|deadline|last (date|day)|today|tomorrow|reply|respond|expires?)\b/i;
const MOST_SENTENCES = 400;
const LONGEST_SENTENCE = 500;

type Reader = [RegExp, (found: string[], sentDay: string) => string | null];

const READERS: Reader[] = [
  [/\b(\d{4})-(\d{2})-(\d{2})\b/g, ([, year, month, day]) => toDay(year, month, day)],
  // As Indians write it: the day first.
  [/\b(\d{1,2})[-/.](\d{1,2})[-/.](\d{4})\b/g, ([, day, month, year]) => toDay(year, month, day)],
  [
    new RegExp(String.raw`\b(\d{1,2})(?:st|nd|rd|th)? (?:of )?${MONTH}\b,?(?: (\d{4}))?`, 'gi'),
    ([, day, month, year], sent) => inNextYear(year, monthOf(month), day, sent),
  ],
  [
    new RegExp(String.raw`\b${MONTH} (\d{1,2})(?:st|nd|rd|th)?\b(?:,? (\d{4}))?`, 'gi'),
    ([, month, day, year], sent) => inNextYear(year, monthOf(month), day, sent),
  ],
  [/\bwithin (\d{1,3}) (?:working )?days\b/gi, ([, days], sent) => addDays(sent, Number(days))],
  [
    /\b(?:by|before|until|till|on|is) the (\d{1,2})(?:st|nd|rd|th)\b(?! of| [a-z]{3,9} \d)/gi,
    ([, day], sent) => nextOfMonth(Number(day), sent),
  ],
  [/\btoday\b/gi, (_found, sent) => sent],
  [/\bday after tomorrow\b/gi, (_found, sent) => addDays(sent, 2)],
  [/(?<!day after )\btomorrow\b/gi, (_found, sent) => addDays(sent, 1)],
  [
    new RegExp(String.raw`\b(?:by|before|until|till|on) (?:next )?(${WEEKDAYS.join('|')})\b`, 'gi'),
    ([, name = ''], sent) => nextWeekday(WEEKDAYS.indexOf(name.toLowerCase()), sent),
  ],
];

/** The first day from the day of sending on by which a message asks for something. */
export const findDeadline = (text: string, sentDay: string): string | undefined =>
  text
    .split(/[\n!?]|\.(?=\s|$)/, MOST_SENTENCES)
    .map(sentence => sentence.slice(0, LONGEST_SENTENCE))
    .filter(sentence => ASKING.test(sentence))
    .flatMap(sentence =>
      READERS.flatMap(([form, read]) => Array.from(sentence.matchAll(form), found => read(found, sentDay))),
    )
    .filter(day => day !== null)
    .filter(day => day >= sentDay)
    .reduce<string | undefined>((first, day) => (first && first < day ? first : day), undefined);

const toDay = (year = '', month = '', day = '') => {
  const written = `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
  const moment = new Date(written);
  // "31 June" is no day.
  return !Number.isNaN(moment.getTime()) && moment.toISOString().startsWith(written) ? written : null;
};

const monthOf = (name = '') => String(MONTHS.indexOf(name.slice(0, 3).toLowerCase()) + 1);

/** Without a year, the next such day is meant. */
const inNextYear = (year: string | undefined, month: string, day: string | undefined, sentDay: string) => {
  if (year) return toDay(year, month, day);
  const sameYear = toDay(sentDay.slice(0, 4), month, day);
  return sameYear && sameYear < sentDay
    ? toDay(String(Number(sentDay.slice(0, 4)) + 1), month, day)
    : sameYear;
};

const MONTHS_AHEAD = 2;

const nextOfMonth = (day: number, sentDay: string) => {
  for (let ahead = 0; ahead <= MONTHS_AHEAD; ahead++) {
    const month = Number(sentDay.slice(5, 7)) - 1 + ahead;
    const year = Number(sentDay.slice(0, 4)) + Math.floor(month / 12);
    const found = toDay(String(year), String((month % 12) + 1), String(day));
    if (found && found >= sentDay) return found;
  }
  return null;
};

const nextWeekday = (weekday: number, sentDay: string) =>
  addDays(sentDay, (weekday - new Date(sentDay).getUTCDay() + 7) % 7 || 7);
