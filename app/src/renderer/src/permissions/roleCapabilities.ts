import { hasPermission, PERMISSIONS } from '@morvela/contract/permissions';
import { useMemo } from 'react';
import { useAppSelector } from '../store/storeHooks.ts';
import { usePermissions } from './usePermissions.ts';

type RolePersona = 'partner' | 'associate' | 'team';

const PARTNER_ROLES = new Set(['MANAGING_PARTNER', 'ADMIN', 'SR_PARTNER', 'PARTNER']);
// People whose record was cached before the roles were renamed still hold SENIOR_CA.
const ASSOCIATE_ROLES = new Set(['CA_EMPLOYEE', 'CS_CMA_EMPLOYEE', 'SENIOR_CA']);

/** A coarse kind of role, from its name. Rights are decided by the flags, never by this. */
export const rolePersona = (roleName: string | undefined): RolePersona => {
  const code = (roleName ?? '').toUpperCase().replace(/\s+/g, '_');
  if (PARTNER_ROLES.has(code)) return 'partner';
  return ASSOCIATE_ROLES.has(code) ? 'associate' : 'team';
};

const CAPABILITY_KEYS = {
  isPartner: PERMISSIONS.SETTINGS_ROLES_MANAGE,
  canViewFinance: PERMISSIONS.FINANCES_VIEW,
  canManageUsers: PERMISSIONS.USERS_VIEW,
  canViewStaffContent: PERMISSIONS.USERS_VIEW,
  canManageSettings: PERMISSIONS.SETTINGS_VIEW,
  canManageClients: PERMISSIONS.CLIENTS_CREATE,
  canManageInvoices: PERMISSIONS.INVOICES_CREATE,
  canDeleteTask: PERMISSIONS.TASKS_DELETE,
  canViewClientCredentials: PERMISSIONS.CLIENTS_CREDENTIALS_VIEW,
} as const;

export type RoleCapabilities = { persona: RolePersona } & Record<keyof typeof CAPABILITY_KEYS, boolean>;

const capabilitiesFromPermissions = (permissions: readonly string[], roleName?: string) =>
  ({
    persona: rolePersona(roleName),
    ...Object.fromEntries(
      Object.entries(CAPABILITY_KEYS).map(([name, key]) => [name, hasPermission(permissions, key)]),
    ),
  }) as RoleCapabilities;

export const useRoleCapabilities = (): RoleCapabilities => {
  const { permissions } = usePermissions();
  const roleName = useAppSelector(state => state.auth.user?.roles[0]?.roleName);
  return useMemo(() => capabilitiesFromPermissions(permissions, roleName), [permissions, roleName]);
};
