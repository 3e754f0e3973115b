import { PERMISSIONS } from '@morvela/contract/permissions';

export type RoleCode =
  | 'MANAGING_PARTNER'
  | 'ADMIN'
  | 'SR_PARTNER'
  | 'PARTNER'
  | 'CA_EMPLOYEE'
  | 'CS_CMA_EMPLOYEE'
  | 'JUNIOR_CA'
  | 'STAFF';

/** Who holds one of these acts for the whole firm. */
export const MANAGING_ROLES: string[] = ['MANAGING_PARTNER', 'ADMIN'] satisfies RoleCode[];
export const PARTNERS: string[] = ['MANAGING_PARTNER', 'SR_PARTNER', 'PARTNER'] satisfies RoleCode[];

/** Keys that the screens never ask for, but that count here. */
const MORE_PERMISSIONS = ['knowledgebase:post', 'circle:manage', 'invoices:send'] as const;

const everyKey: string[] = [...Object.values(PERMISSIONS), ...MORE_PERMISSIONS];
const P = PERMISSIONS;

/** What everybody in a firm holds: HR, direct messages and the circle rest on "hrms:view". */
const staffKeys: string[] = [
  P.DASHBOARD_VIEW,
  P.DASHBOARD_TASKS_VIEW,
  P.INBOX_VIEW,
  P.INBOX_HUDDLE_USE,
  P.TASKS_VIEW_ASSIGNED,
  P.TASKS_CREATE,
  P.TASKS_UPDATE,
  P.CLIENTS_VIEW,
  P.KNOWLEDGEBASE_VIEW,
  'knowledgebase:post',
  P.HRMS_VIEW,
  P.HRMS_ATTENDANCE_VIEW_OWN,
  P.HRMS_ATTENDANCE_MARK,
  P.HRMS_ATTENDANCE_CORRECTION_REQUEST,
  P.HRMS_LEAVE_REQUEST,
];

const professionalKeys: string[] = [
  ...staffKeys,
  P.INBOX_EMAIL_ACCESS,
  P.INBOX_WHATSAPP_ACCESS,
  P.INBOX_CLIENT_SEND,
  P.TASKS_DELETE,
  P.TASKS_BILLING_VIEW,
  P.CLIENTS_CREATE,
  P.CLIENTS_UPDATE,
  P.CLIENTS_CREDENTIALS_VIEW,
  P.HRMS_VISITORS_VIEW,
];

const partnerKeys: string[] = [
  ...professionalKeys,
  P.DASHBOARD_FINANCE_VIEW,
  P.DASHBOARD_TEAM_VIEW,
  P.TASKS_VIEW_ALL,
  P.TASKS_MARK_NOT_A_TASK,
  P.CLIENTS_VIEW_ALL,
  P.CLIENTS_ASSIGN,
  P.CLIENTS_IMPORT,
  P.FINANCES_VIEW,
  P.INVOICES_CREATE,
  P.INVOICES_UPDATE,
  'invoices:send',
  P.USERS_VIEW,
  P.SETTINGS_VIEW,
  P.HRMS_EMPLOYEES_VIEW_TEAM,
  P.HRMS_ATTENDANCE_VIEW_TEAM,
  P.HRMS_ATTENDANCE_CORRECTION_APPROVE,
  P.HRMS_LEAVE_VIEW_TEAM,
  P.HRMS_LEAVE_APPROVE,
  P.HRMS_VISITORS_MANAGE,
  P.HRMS_REPORTS_VIEW,
];

const seniorPartnerKeys: string[] = [
  ...partnerKeys,
  P.CLIENTS_DELETE,
  P.SETTINGS_UPDATE,
  P.USERS_PASSWORD_RESET,
  P.HRMS_EMPLOYEES_VIEW_ALL,
  P.HRMS_ATTENDANCE_VIEW_ALL,
  P.HRMS_LEAVE_VIEW_ALL,
  P.HRMS_REPORTS_EXPORT,
  'circle:manage',
];

/** The roles that every firm starts with. A smaller rank is more senior. */
export const STANDARD_ROLES: readonly {
  code: RoleCode;
  name: string;
  rank: number;
  permissions: string[];
}[] = [
  { code: 'MANAGING_PARTNER', name: 'Managing Partner', rank: 10, permissions: everyKey },
  { code: 'ADMIN', name: 'Admin', rank: 15, permissions: everyKey },
  { code: 'SR_PARTNER', name: 'Sr Partner', rank: 20, permissions: seniorPartnerKeys },
  { code: 'PARTNER', name: 'Partner', rank: 30, permissions: partnerKeys },
  { code: 'CA_EMPLOYEE', name: 'CA Employee', rank: 40, permissions: professionalKeys },
  { code: 'CS_CMA_EMPLOYEE', name: 'CS CMA Employee', rank: 45, permissions: professionalKeys },
  { code: 'JUNIOR_CA', name: 'Junior CA', rank: 50, permissions: staffKeys },
  { code: 'STAFF', name: 'Staff', rank: 60, permissions: staffKeys },
];

const standardPermissions = new Map<string, string[]>(
  STANDARD_ROLES.map(role => [role.code, role.permissions]),
);

/** The managing partner's role always has full access: nobody can lock a firm out of itself. */
const isLockedRole = (roleCode: string) => roleCode === 'MANAGING_PARTNER';

/** What screens take for granted: everybody is part of HR, and who sees all tasks also has their own. */
const completed = (permissions: string[]) => [
  ...permissions,
  P.HRMS_VIEW,
  ...(permissions.includes(P.TASKS_VIEW_ALL) ? [P.TASKS_VIEW_ASSIGNED] : []),
];

/** A role's keys as the firm set them, or else the defaults, with a person's own grants and revocations on top. */
export const effectivePermissions = (given: {
  roleCode: string;
  ownPermissions: string[] | null;
  granted: string[] | null;
  revoked: string[] | null;
}) => {
  const { roleCode, ownPermissions, granted, revoked } = given;
  const isChosen = ownPermissions && !isLockedRole(roleCode);
  const ofRole = isChosen ? completed(ownPermissions) : (standardPermissions.get(roleCode) ?? []);
  if (!granted?.length && !revoked?.length) return ofRole;
  const isKept = (key: string) => !revoked?.includes(key) || granted?.includes(key);
  return [...new Set([...ofRole, ...(granted ?? [])])].filter(isKept);
};
