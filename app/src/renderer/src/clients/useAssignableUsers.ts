import { PERMISSIONS } from '@morvela/contract/permissions';
import { useMemo } from 'react';
import { usePermissions } from '../permissions/usePermissions.ts';
import { useAssigneeResolver } from '../users/useAssigneeResolver.ts';
import { useGetUsersQuery } from '../users/usersApi.ts';

export type AssignableUser = { userId: string; name: string; initials: string; gradient: string };

/** Everybody whom a client can be given to, with what their avatar shows. */
export const useAssignableUsers = (mayAssign: boolean): AssignableUser[] => {
  const maySee = usePermissions().has(PERMISSIONS.USERS_VIEW) || mayAssign;
  const { data: users } = useGetUsersQuery({ includePartners: true }, { skip: !maySee });
  const resolveAssignee = useAssigneeResolver();
  return useMemo(
    () =>
      (users ?? [])
        .filter(({ role, roleCode }) => roleCode !== 'CLIENT' && role.toUpperCase() !== 'CLIENT')
        .map(({ userId, name }) => {
          const { initials, gradient } = resolveAssignee(userId, name);
          return { userId, name, initials, gradient };
        }),
    [users, resolveAssignee],
  );
};
