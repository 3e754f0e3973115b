import { z } from 'zod';

/*
 * What comes in is built from these. Each has a greatest length, and a longer text is refused before anything else reads
 * it: one of them could keep everybody waiting. A test of the backend names the fields that have none.
 */

/** `abort`: no further check looks at a text that is too long. */
const upTo = (error?: string) => (error ? { abort: true, error } : { abort: true });

/** Some programs leave characters in what they copy that the database cannot keep: a 0, or one half of an emoji. */
export const withoutScraps = (text: string) => text.replaceAll('\0', '').toWellFormed();

/** Blanks around it don't count. */
export const text = (most: number, error?: string) =>
  z.string().overwrite(withoutScraps).trim().max(most, upTo(error));

/** What counts character by character, such as a password or a token. */
export const exactText = (most: number, error?: string) =>
  z.string().overwrite(withoutScraps).max(most, upTo(error));

/** What has a fixed form, such as a PIN code. */
export const codeText = (form: RegExp, error: string) => text(100, error).regex(form, error);

/** In capitals, however it was typed. */
export const capitalsText = (form: RegExp, error: string) =>
  text(100, error).toUpperCase().regex(form, error);

export const emailText = (error?: string) => exactText(254, error).check(z.email(error));

/** Databases and calendars part ways at both ends: there is no year 0, and a day after 9999 has a longer name. */
const isInCalendar = (date: string) => date >= '1000' && date < '9999';

/** "2027-04-30" */
export const day = (error?: string) => z.iso.date(error).refine(isInCalendar, error);

/** "2027-04-30T12:00:00Z", or with the difference to it: "2027-04-30T17:30:00+05:30" */
export const instant = z.iso.datetime({ offset: true }).max(40).refine(isInCalendar);
