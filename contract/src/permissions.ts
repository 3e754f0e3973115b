/** The people of a firm, by their standard roles. Whoever comes earlier holds all that is held by those after them. */
export const HOLDERS = [
  'managingPartners',
  'seniorPartners',
  'partners',
  'professionals',
  'everybody',
] as const;
export type Holders = (typeof HOLDERS)[number];

type Rights = Record<string, readonly [key: string, heldBy: Holders]>;

/**
 * Every right that is asked for by name, and who holds it as long as their firm doesn't decide otherwise. Firms that
 * have decided about their roles get a new right once, with the first start that knows it.
 */
const RIGHTS = {
  DASHBOARD_VIEW: ['dashboard:view', 'everybody'],
  DASHBOARD_FINANCE_VIEW: ['dashboard:finance:view', 'partners'],
  DASHBOARD_TASKS_VIEW: ['dashboard:tasks:view', 'everybody'],
  DASHBOARD_TEAM_VIEW: ['dashboard:team:view', 'partners'],
  INBOX_VIEW: ['inbox:view', 'everybody'],
  INBOX_HUDDLE_USE: ['inbox:huddle:use', 'everybody'],
  INBOX_HUDDLE_SETTINGS: ['inbox:huddle:settings', 'managingPartners'],
  INBOX_EMAIL_ACCESS: ['inbox:email:access', 'professionals'],
  INBOX_WHATSAPP_ACCESS: ['inbox:whatsapp:access', 'professionals'],
  INBOX_CLIENT_SEND: ['inbox:client:send', 'everybody'],
  TASKS_VIEW_ASSIGNED: ['tasks:view.assigned', 'everybody'],
  TASKS_VIEW_ALL: ['tasks:view.all', 'partners'],
  TASKS_CREATE: ['tasks:create', 'everybody'],
  TASKS_UPDATE: ['tasks:update', 'everybody'],
  TASKS_DELETE: ['tasks:delete', 'professionals'],
  TASKS_BILLING_VIEW: ['tasks:billing:view', 'professionals'],
  TASKS_MARK_NOT_A_TASK: ['tasks:mark-not-a-task', 'partners'],
  CLIENTS_VIEW: ['clients:view', 'everybody'],
  CLIENTS_VIEW_ALL: ['clients:view.all', 'partners'],
  CLIENTS_CREATE: ['clients:create', 'professionals'],
  CLIENTS_UPDATE: ['clients:update', 'professionals'],
  CLIENTS_DELETE: ['clients:delete', 'seniorPartners'],
  CLIENTS_ASSIGN: ['clients:assign', 'partners'],
  CLIENTS_CREDENTIALS_VIEW: ['clients:credentials:view', 'professionals'],
  CLIENTS_IMPORT: ['clients:import', 'partners'],
  KNOWLEDGEBASE_VIEW: ['knowledgebase:view', 'everybody'],
  FINANCES_VIEW: ['finances:view', 'partners'],
  INVOICES_CREATE: ['invoices:create', 'partners'],
  INVOICES_UPDATE: ['invoices:update', 'partners'],
  USERS_VIEW: ['users:view', 'partners'],
  USERS_REMOVE: ['users:remove', 'managingPartners'],
  USERS_PASSWORD_RESET: ['users:password:reset', 'seniorPartners'],
  USERS_PERMISSIONS_MANAGE: ['users:permissions:manage', 'managingPartners'],
  SETTINGS_VIEW: ['settings:view', 'partners'],
  SETTINGS_UPDATE: ['settings:update', 'seniorPartners'],
  SETTINGS_ROLES_MANAGE: ['settings:roles:manage', 'managingPartners'],
  HRMS_VIEW: ['hrms:view', 'everybody'],
  HRMS_EMPLOYEES_VIEW_TEAM: ['hrms:employees:view.team', 'partners'],
  HRMS_EMPLOYEES_VIEW_ALL: ['hrms:employees:view.all', 'seniorPartners'],
  HRMS_EMPLOYEES_MANAGE: ['hrms:employees:manage', 'managingPartners'],
  HRMS_ATTENDANCE_VIEW_OWN: ['hrms:attendance:view.own', 'everybody'],
  HRMS_ATTENDANCE_VIEW_TEAM: ['hrms:attendance:view.team', 'partners'],
  HRMS_ATTENDANCE_VIEW_ALL: ['hrms:attendance:view.all', 'seniorPartners'],
  HRMS_ATTENDANCE_MARK: ['hrms:attendance:mark', 'everybody'],
  HRMS_ATTENDANCE_CORRECTION_REQUEST: ['hrms:attendance:correction.request', 'everybody'],
  HRMS_ATTENDANCE_CORRECTION_APPROVE: ['hrms:attendance:correction.approve', 'partners'],
  HRMS_ATTENDANCE_EDIT: ['hrms:attendance:edit', 'managingPartners'],
  HRMS_ATTENDANCE_MANAGE_OWN: ['hrms:attendance:manage.own', 'managingPartners'],
  HRMS_ATTENDANCE_APPROVE_OWN: ['hrms:attendance:approve.own', 'managingPartners'],
  HRMS_LEAVE_VIEW_TEAM: ['hrms:leave:view.team', 'partners'],
  HRMS_LEAVE_VIEW_ALL: ['hrms:leave:view.all', 'seniorPartners'],
  HRMS_LEAVE_REQUEST: ['hrms:leave:request', 'everybody'],
  HRMS_LEAVE_APPROVE: ['hrms:leave:approve', 'partners'],
  HRMS_CONFIG_DEPARTMENTS: ['hrms:config:departments', 'managingPartners'],
  HRMS_CONFIG_SCHEDULES: ['hrms:config:schedules', 'managingPartners'],
  HRMS_CONFIG_HOLIDAYS: ['hrms:config:holidays', 'managingPartners'],
  HRMS_CONFIG_LEAVE_TYPES: ['hrms:config:leavetypes', 'managingPartners'],
  HRMS_CONFIG_SETTINGS: ['hrms:config:settings', 'managingPartners'],
  HRMS_VISITORS_VIEW: ['hrms:visitors:view', 'everybody'],
  HRMS_VISITORS_MANAGE: ['hrms:visitors:manage', 'everybody'],
  HRMS_REPORTS_VIEW: ['hrms:reports:view', 'partners'],
  HRMS_REPORTS_EXPORT: ['hrms:reports:export', 'seniorPartners'],
} as const satisfies Rights;

/** Rights that count in the backend alone. */
const BACKEND_RIGHTS = {
  KNOWLEDGEBASE_POST: ['knowledgebase:post', 'everybody'],
  CIRCLE_MANAGE: ['circle:manage', 'seniorPartners'],
  INVOICES_SEND: ['invoices:send', 'partners'],
} as const satisfies Rights;

type Keys<Declared extends Rights> = { readonly [Name in keyof Declared]: Declared[Name][0] };

export const PERMISSIONS = Object.fromEntries(
  Object.entries(RIGHTS).map(([name, [key]]) => [name, key]),
) as Keys<typeof RIGHTS>;

export type Permission = (typeof RIGHTS & typeof BACKEND_RIGHTS)[
  | keyof typeof RIGHTS
  | keyof typeof BACKEND_RIGHTS][0];

/** What these people of a new firm may do. */
export const rightsOf = (holders: Holders): Permission[] =>
  Object.values({ ...RIGHTS, ...BACKEND_RIGHTS })
    .filter(([, heldBy]) => HOLDERS.indexOf(heldBy) >= HOLDERS.indexOf(holders))
    .map(([key]) => key);

/** Held by super admins; grants every key. */
export const WILDCARD_ALL = '*';

/** The area of a key: the text before its first colon. */
export const permissionModule = (key: string) => key.split(':', 1)[0] ?? key;

/** Keys imply nothing of each other; only `*` and `<area>:*` grant more than themselves. */
export const hasPermission = (effective: readonly string[], required: string) =>
  effective.includes(WILDCARD_ALL) ||
  effective.includes(required) ||
  effective.includes(`${permissionModule(required)}:*`);

/** Whoever has one of these roles acts for the whole firm. */
export const FIRM_WIDE_ROLE_CODES: readonly string[] = ['MANAGING_PARTNER', 'ADMIN'];

export const managesFirm = ({ roleCode, isSuperAdmin }: { roleCode?: string; isSuperAdmin?: boolean }) =>
  Boolean(isSuperAdmin) || FIRM_WIDE_ROLE_CODES.includes(roleCode ?? '');
