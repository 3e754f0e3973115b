import { hasPermission, permissionModule, PERMISSIONS, WILDCARD_ALL } from '@morvela/contract/permissions';
import { useMemo } from 'react';
import { shallowEqual } from 'react-redux';
import { useAppSelector } from '../store/storeHooks.ts';
import type { AuthUser } from '../session/authSlice.ts';

/** Any of these opens the tasks. */
export const OPENS_TASKS = [PERMISSIONS.TASKS_VIEW_ASSIGNED, PERMISSIONS.TASKS_VIEW_ALL];

const EVERYTHING: readonly string[] = [WILDCARD_ALL];
const NOTHING: readonly string[] = [];

/** Only the first role counts: it is the one that the person acts in. */
const effectivePermissions = (user: AuthUser | null): readonly string[] =>
  user?.isSuperAdmin ? EVERYTHING : (user?.roles[0]?.permissions ?? NOTHING);

/** For code outside the views. */
export const mayAny = (user: AuthUser, keys: readonly string[]) =>
  keys.some(key => hasPermission(effectivePermissions(user), key));

/** What the signed-in person may do. The answer keeps its identity until their rights change. */
export const usePermissions = () => {
  const permissions = useAppSelector(state => effectivePermissions(state.auth.user), shallowEqual);
  return useMemo(() => {
    const has = (key: string) => hasPermission(permissions, key);
    return {
      permissions,
      has,
      hasAny: (keys: readonly string[]) => keys.some(has),
      /** Whether any key of an area is held. */
      hasModule: (moduleName: string) =>
        permissions.some(key => key === WILDCARD_ALL || permissionModule(key) === moduleName),
    };
  }, [permissions]);
};
