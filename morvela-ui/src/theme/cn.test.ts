import { expect, test } from 'vitest';
import { cn } from './cn.ts';

type Case = [string, Parameters<typeof cn>, string];

test.each<Case>([
  ['the later of two heights stays', ['h-input-height px-2', 'h-8'], 'px-2 h-8'],
  ['another state or screen width is another matter', ['h-8 hover:h-9', 'sm:h-10'], 'h-8 hover:h-9 sm:h-10'],
  ['what is absent, false or empty leaves no trace', ['a', undefined, null, false, '', 'b'], 'a b'],
  ['a size of the kit is no colour', ['text-neutral-500', 'text-md'], 'text-neutral-500 text-md'],
  ['the sizes of the kit replace each other', ['text-xxs', 'text-md', 'text-sm'], 'text-sm'],
  ['the focus shadow is a shadow', ['shadow-sm', 'shadow-primary'], 'shadow-primary'],
  ['a duration by name is a duration', ['duration-100', 'duration-fast'], 'duration-fast'],
])('%s', (_rule, values, joined) => {
  expect(cn(...values)).toBe(joined);
});
