import { PERMISSIONS } from '@morvela/contract/permissions';
import { useCallback, useMemo } from 'react';
import { usePermissions } from '../permissions/usePermissions.ts';
import { getAssigneeMeta } from './assigneeMeta.ts';
import { useGetUsersQuery } from './usersApi.ts';

const MAY_SEE_NAMES = [PERMISSIONS.USERS_VIEW, PERMISSIONS.TASKS_UPDATE, PERMISSIONS.TASKS_VIEW_ASSIGNED];

/**
 * Gives a function of a user id and a fallback name that tells what that person's avatar shows. It stays the
 * same until the firm's people change.
 */
export const useAssigneeResolver = () => {
  const { hasAny } = usePermissions();
  const { data: users } = useGetUsersQuery({ includePartners: true }, { skip: !hasAny(MAY_SEE_NAMES) });
  const names = useMemo(() => new Map(users?.map(({ userId, name }) => [userId, name])), [users]);
  return useCallback(
    (userId?: string | null, fallbackName?: string | null) =>
      getAssigneeMeta(userId, names.get(userId ?? '') ?? fallbackName),
    [names],
  );
};
