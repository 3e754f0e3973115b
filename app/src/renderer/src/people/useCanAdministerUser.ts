import { canAdministerUser } from '@morvela/contract/users';
import { useAppSelector } from '../store/storeHooks.ts';

/** Whether the signed-in person looks after this colleague. */
export const useCanAdministerUser = (target: { userId?: string; rank?: number }) => {
  const user = useAppSelector(state => state.auth.user);
  const actor = { userId: user?.id, rank: user?.roles[0]?.rank, isSuperAdmin: user?.isSuperAdmin };
  return canAdministerUser(actor, target);
};
