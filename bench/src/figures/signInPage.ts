import { compare } from '../compare.ts';
import type { Figure } from '../figure.ts';
import { timeToPaint } from '../screens.ts';

export const signInPage: Figure = {
  name: 'sign-in',
  what: 'The sign-in page until it is painted, beside an empty React page',
  unit: 'ms',
  goal: { atMost: 3 },
  measure: () =>
    compare(
      () => timeToPaint('/', 'input[type=password]'),
      () => timeToPaint('/empty.html', 'h1'),
    ),
};
