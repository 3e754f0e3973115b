import { expect, test } from 'vitest';
import { getAssigneeMeta, gradientForId, UNASSIGNED_GRADIENT } from './assigneeMeta.ts';

test.each([
  ['u1', ' Asha  Devi Rao ', 'AR', 'Asha  Devi Rao'],
  ['u1', '(CA) Asha Rao', 'AR', '(CA) Asha Rao'],
  ['u1', 'asha', 'AS', 'asha'],
  ['u1', 'आशा राव', 'आर', 'आशा राव'],
  ['u1', ' ', 'ST', 'Staff User'],
  ['', 'Asha Rao', 'UN', 'Unassigned'],
])('the avatar of id %j named %j', (id, given, initials, name) => {
  const gradient = id ? gradientForId(id) : UNASSIGNED_GRADIENT;
  expect(getAssigneeMeta(id, given)).toEqual({ initials, gradient, name });
});
