import { z } from 'zod';
import { day, exactText, text } from './texts.ts';

/** For routes with one record in their address: `/tasks/:id`. */
export const byId = z.object({ id: z.uuid() });

/** Numbered pages, from 1. */
export const pageQuery = (defaultLimit = 20, maxLimit = 100) =>
  z.object({
    page: z.coerce.number().int().min(1).default(1),
    limit: z.coerce.number().int().min(1).max(maxLimit).default(defaultLimit),
  });

/** A key that may be repeated: absent, once or many times it is always a list. */
export const manyOf = <Item extends z.ZodType>(item: Item) =>
  z.preprocess(
    value => (value === undefined || value === '' ? [] : Array.isArray(value) ? value : [value]),
    z.array(item).max(500),
  );

/** "true" or "false" in an address. */
export const flag = exactText(10).pipe(z.stringbool({ truthy: ['true'], falsy: ['false', ''] }));

/** Text in an address; a blank one counts as absent. */
export const optionalText = text(1000)
  .transform(text => text || undefined)
  .optional();

/** A day in an address; an emptied field counts as absent. */
export const optionalDay = z.preprocess(value => value || undefined, day('Choose a valid date.').optional());

const RANGE_DAYS_MAX = 400;

/** For what is answered day by day. Both days are part of the range. */
export const daysQuery = z
  .object({ from: day('Choose a start date.'), to: day('Choose an end date.') })
  .refine(({ from, to }) => from <= to, 'Choose a start date on or before the end date.')
  .refine(
    ({ from, to }) => Date.parse(to) - Date.parse(from) < RANGE_DAYS_MAX * 86_400_000,
    'Choose a range of at most a year.',
  );
export type DaysQuery = z.infer<typeof daysQuery>;
