import { z } from 'zod';
import { exactText, text } from './texts.ts';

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
