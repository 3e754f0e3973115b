import { expect, test } from 'vitest';
import { extractFirstName } from './extractFirstName.ts';

test.each([
  ['Dr. Asha Rao', 'Asha'],
  ['CA Asha', 'Asha'],
  [' Asha  Rao ', 'Asha'],
  ['Shri', 'Shri'],
  ['Dr.Asha Rao', 'Dr.Asha'],
  ['', undefined],
])('%j is greeted as %j', (fullName, firstName) => {
  expect(extractFirstName(fullName)).toBe(firstName);
});
