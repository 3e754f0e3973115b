import { z } from 'zod';

/*
 * What comes in is built from these. Each has a greatest length, and a longer text is refused before anything else reads
 * it: one of them could keep everybody waiting. A test of the backend names the fields that have none.
 */

/** `abort`: no further check looks at a text that is too long. */
const upTo = (error?: string) => (error ? { abort: true, error } : { abort: true });

/** Blanks around it don't count. */
export const text = (most: number, error?: string) => z.string().trim().max(most, upTo(error));

/** What counts character by character, such as a password or a token. */
export const exactText = (most: number, error?: string) => z.string().max(most, upTo(error));

/** What has a fixed form, such as a PIN code. */
export const codeText = (form: RegExp, error: string) => text(100, error).regex(form, error);

/** In capitals, however it was typed. */
export const capitalsText = (form: RegExp, error: string) =>
  text(100, error).toUpperCase().regex(form, error);

export const emailText = (error?: string) => exactText(254, error).check(z.email(error));

export const instant = z.iso.datetime().max(40);

/** "2027-04-30" */
export const day = (error?: string) => z.iso.date(error);
