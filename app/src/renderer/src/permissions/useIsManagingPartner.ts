import { useAppSelector } from '../store/storeHooks.ts';
import { FIRM_WIDE_ROLE_CODES } from './taskAssigner.ts';

/** Any role of the person counts here, not only the acting one. */
export const useIsManagingPartner = (): boolean =>
  useAppSelector(({ auth: { user } }) =>
    Boolean(
      user && (user.isSuperAdmin || user.roles.some(role => FIRM_WIDE_ROLE_CODES.includes(role.roleCode))),
    ),
  );
