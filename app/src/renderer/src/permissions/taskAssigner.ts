import type { FirmRole } from '@morvela/contract/auth';
import { useMemo } from 'react';
import { useAppSelector } from '../store/storeHooks.ts';
import type { AuthUser } from '../session/authSlice.ts';

/** Who gives out a task. A smaller rank is more senior. */
export type TaskAssigner = {
  userId?: string;
  rank?: number;
  roleCode?: string;
  isSuperAdmin?: boolean;
};

export const FIRM_WIDE_ROLE_CODES: readonly string[] = ['MANAGING_PARTNER', 'ADMIN'];

/** Work goes to oneself, to peers and to anyone more junior, never to someone more senior. */
export const canAssignTask = (
  actor: TaskAssigner,
  assignee: { userId: string; rank?: number | null },
): boolean => {
  if (actor.userId === assignee.userId || actor.isSuperAdmin) return true;
  if (actor.roleCode && FIRM_WIDE_ROLE_CODES.includes(actor.roleCode)) return true;
  return actor.rank == null || assignee.rank == null || assignee.rank >= actor.rank;
};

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
