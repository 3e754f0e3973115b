import type { FirmRole } from '@morvela/contract/auth';
import type { TaskAssigner } from '@morvela/contract/taskRights';
import { useMemo } from 'react';
import { useAppSelector } from '../store/storeHooks.ts';
import type { AuthUser } from '../session/authSlice.ts';

/** The role in which a person acts in their active firm. */
export const activeFirmRole = (user: AuthUser | null | undefined): FirmRole | undefined =>
  user?.roles.find(role => role.firmId === user.activeFirmId) ?? user?.roles[0];

export const useTaskAssigner = (): TaskAssigner => {
  const user = useAppSelector(state => state.auth.user);
  return useMemo(() => {
    const role = activeFirmRole(user);
    return {
      userId: user?.id,
      rank: role?.rank,
      roleCode: role?.roleCode,
      isSuperAdmin: user?.isSuperAdmin,
    };
  }, [user]);
};
