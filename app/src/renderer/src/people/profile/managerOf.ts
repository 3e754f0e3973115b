import { type FirmUser, isManagingPartnerRole } from '@morvela/contract/users';

/** To whom somebody reports. Managing partners report to nobody, whatever their record says. */
export const managerOf = ({ role, roleCode, reportsTo }: FirmUser) =>
  isManagingPartnerRole(role) || roleCode === 'MANAGING_PARTNER' ? undefined : (reportsTo ?? '—');
