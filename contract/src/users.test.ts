import { expect, test } from 'vitest';
import { canAdministerUser } from './users.ts';

test.each([
  ['the top looks after its peers', { rank: 10 }, { rank: 10 }, true],
  ['nobody else does', { rank: 20 }, { rank: 20 }, false],
  ['everybody looks after those below', { rank: 20 }, { rank: 21 }, true],
  ['nobody looks after those above', { rank: 10 }, { rank: 5 }, false],
  ['who has no rank looks after nobody', {}, {}, false],
  ['an operator looks after everybody', { isSuperAdmin: true }, { rank: 1 }, true],
  ['but not themselves', { isSuperAdmin: true, userId: 'a' }, { userId: 'a' }, false],
])('%s', (_rule, actor, target, expected) => {
  expect(canAdministerUser(actor, target)).toBe(expected);
});
