import { canAssignTask } from '@morvela/contract/taskRights';
import { authUser } from '../testing/people.ts';
import { renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { afterEach, expect, test } from 'vitest';
import { store } from '../store/store.ts';
import { credentialsReceived, unauthenticated } from '../session/authSlice.ts';
import { rolePersona, useRoleCapabilities } from './roleCapabilities.ts';
import { useTaskAssigner } from './taskAssigner.ts';
import { useIsManagingPartner } from './useIsManagingPartner.ts';
import { usePermissions } from './usePermissions.ts';

const wrapper = ({ children }: { children: ReactNode }) => <Provider store={store}>{children}</Provider>;
const held = <Value,>(useIt: () => Value) => renderHook(useIt, { wrapper }).result;

const signInWith = (permissions: string[], rest: Parameters<typeof authUser>[1] = {}) =>
  store.dispatch(
    credentialsReceived({ accessToken: 'token', user: authUser('asha', { role: { permissions }, ...rest }) }),
  );

afterEach(() => void store.dispatch(unauthenticated()));

test.each([
  { held: ['hrms:*'], has: ['hrms:attendance:view.own'], hasNot: ['clients:view'] },
  { held: ['hrms:attendance:*'], has: [], hasNot: ['hrms:attendance:view.own'] },
  { held: ['tasks:view.all'], has: ['tasks:view.all'], hasNot: ['tasks:view.assigned', 'tasks:create'] },
  { held: [], has: [], hasNot: ['help:view'] },
])('$held', ({ held: keys, has, hasNot }) => {
  signInWith(keys);
  const { current } = held(usePermissions);
  expect(has.every(current.has)).toBe(true);
  expect(current.hasAny(hasNot)).toBe(false);
  expect(current.hasModule('hrms')).toBe(keys.some(key => key.startsWith('hrms')));
});

test('a super admin may do everything, and nobody nothing', () => {
  signInWith([], { isSuperAdmin: true });
  expect(held(usePermissions).current.has('anything:at:all')).toBe(true);
  expect(held(usePermissions).current.hasAny([])).toBe(false);
  expect(held(useRoleCapabilities).current).toMatchObject({ persona: 'associate', canDeleteTask: true });
  store.dispatch(unauthenticated());
  expect(held(usePermissions).current.has('clients:view')).toBe(false);
  expect(held(useTaskAssigner).current.userId).toBeUndefined();
});

test('only the first role gives rights, but any role makes a managing partner', () => {
  const [role] = authUser('asha').roles;
  const second = { ...role!, roleCode: 'ADMIN', permissions: ['clients:view'] };
  signInWith([], { roles: [role!, second] });
  expect(held(usePermissions).current.has('clients:view')).toBe(false);
  expect(held(useIsManagingPartner).current).toBe(true);
});

test('rights keep their identity when the same person is confirmed once more', () => {
  signInWith(['clients:view']);
  const { result, rerender } = renderHook(usePermissions, { wrapper });
  const before = result.current;
  signInWith(['clients:view']);
  rerender();
  expect(result.current).toBe(before);
  signInWith(['clients:create']);
  rerender();
  expect(result.current).not.toBe(before);
});

test.each([
  [{ rank: 3 }, { userId: 'b', rank: 2 }, false],
  [{ rank: 3 }, { userId: 'b', rank: 3 }, true],
  [{ rank: 3 }, { userId: 'b', rank: 5 }, true],
  [{ rank: 3 }, { userId: 'b' }, true],
  [{ rank: 3, userId: 'b' }, { userId: 'b', rank: 1 }, true],
  [{ rank: 9, roleCode: 'ADMIN' }, { userId: 'b', rank: 1 }, true],
  [{ rank: 9, isSuperAdmin: true }, { userId: 'b', rank: 1 }, true],
])('%o may give a task to %o: %s', (actor, assignee, may) => {
  expect(canAssignTask(actor, assignee)).toBe(may);
});

test.each([
  ['Managing Partner', 'partner'],
  ['cs cma employee', 'associate'],
  ['Senior  CA', 'associate'],
  [' Partner', 'team'],
  [undefined, 'team'],
])('the role name %o is of the kind %s', (roleName, persona) => {
  expect(rolePersona(roleName)).toBe(persona);
});
