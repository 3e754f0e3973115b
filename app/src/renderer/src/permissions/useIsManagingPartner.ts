import { managesFirm } from '@morvela/contract/permissions';
import { useAppSelector } from '../store/storeHooks.ts';

/** Any role of the person counts here, not only the acting one. */
export const useIsManagingPartner = (): boolean =>
  useAppSelector(({ auth: { user } }) =>
    Boolean(user && (user.isSuperAdmin || user.roles.some(managesFirm))),
  );
