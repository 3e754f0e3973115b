/** Every permission key that the screens and the backend ask for by name. A firm may hold others. */
export const PERMISSIONS = {
  DASHBOARD_VIEW: 'dashboard:view',
  DASHBOARD_FINANCE_VIEW: 'dashboard:finance:view',
  DASHBOARD_TASKS_VIEW: 'dashboard:tasks:view',
  DASHBOARD_TEAM_VIEW: 'dashboard:team:view',
  INBOX_VIEW: 'inbox:view',
  INBOX_HUDDLE_USE: 'inbox:huddle:use',
  INBOX_HUDDLE_SETTINGS: 'inbox:huddle:settings',
  INBOX_EMAIL_ACCESS: 'inbox:email:access',
  INBOX_WHATSAPP_ACCESS: 'inbox:whatsapp:access',
  INBOX_CLIENT_SEND: 'inbox:client:send',
  TASKS_VIEW_ASSIGNED: 'tasks:view.assigned',
  TASKS_VIEW_ALL: 'tasks:view.all',
  TASKS_CREATE: 'tasks:create',
  TASKS_UPDATE: 'tasks:update',
  TASKS_DELETE: 'tasks:delete',
  TASKS_BILLING_VIEW: 'tasks:billing:view',
  TASKS_MARK_NOT_A_TASK: 'tasks:mark-not-a-task',
  CLIENTS_VIEW: 'clients:view',
  CLIENTS_VIEW_ALL: 'clients:view.all',
  CLIENTS_CREATE: 'clients:create',
  CLIENTS_UPDATE: 'clients:update',
  CLIENTS_DELETE: 'clients:delete',
  CLIENTS_ASSIGN: 'clients:assign',
  CLIENTS_CREDENTIALS_VIEW: 'clients:credentials:view',
  CLIENTS_IMPORT: 'clients:import',
  KNOWLEDGEBASE_VIEW: 'knowledgebase:view',
  FINANCES_VIEW: 'finances:view',
  INVOICES_CREATE: 'invoices:create',
  INVOICES_UPDATE: 'invoices:update',
  USERS_VIEW: 'users:view',
  USERS_REMOVE: 'users:remove',
  USERS_PASSWORD_RESET: 'users:password:reset',
  USERS_PERMISSIONS_MANAGE: 'users:permissions:manage',
  SETTINGS_VIEW: 'settings:view',
  SETTINGS_UPDATE: 'settings:update',
  SETTINGS_ROLES_MANAGE: 'settings:roles:manage',
  HRMS_VIEW: 'hrms:view',
  HRMS_EMPLOYEES_VIEW_TEAM: 'hrms:employees:view.team',
  HRMS_EMPLOYEES_VIEW_ALL: 'hrms:employees:view.all',
  HRMS_EMPLOYEES_MANAGE: 'hrms:employees:manage',
  HRMS_ATTENDANCE_VIEW_OWN: 'hrms:attendance:view.own',
  HRMS_ATTENDANCE_VIEW_TEAM: 'hrms:attendance:view.team',
  HRMS_ATTENDANCE_VIEW_ALL: 'hrms:attendance:view.all',
  HRMS_ATTENDANCE_MARK: 'hrms:attendance:mark',
  HRMS_ATTENDANCE_CORRECTION_REQUEST: 'hrms:attendance:correction.request',
  HRMS_ATTENDANCE_CORRECTION_APPROVE: 'hrms:attendance:correction.approve',
  HRMS_ATTENDANCE_EDIT: 'hrms:attendance:edit',
  HRMS_ATTENDANCE_MANAGE_OWN: 'hrms:attendance:manage.own',
  HRMS_ATTENDANCE_APPROVE_OWN: 'hrms:attendance:approve.own',
  HRMS_LEAVE_VIEW_TEAM: 'hrms:leave:view.team',
  HRMS_LEAVE_VIEW_ALL: 'hrms:leave:view.all',
  HRMS_LEAVE_REQUEST: 'hrms:leave:request',
  HRMS_LEAVE_APPROVE: 'hrms:leave:approve',
  HRMS_CONFIG_DEPARTMENTS: 'hrms:config:departments',
  HRMS_CONFIG_SCHEDULES: 'hrms:config:schedules',
  HRMS_CONFIG_HOLIDAYS: 'hrms:config:holidays',
  HRMS_CONFIG_LEAVE_TYPES: 'hrms:config:leavetypes',
  HRMS_CONFIG_SETTINGS: 'hrms:config:settings',
  HRMS_VISITORS_VIEW: 'hrms:visitors:view',
  HRMS_VISITORS_MANAGE: 'hrms:visitors:manage',
  HRMS_REPORTS_VIEW: 'hrms:reports:view',
  HRMS_REPORTS_EXPORT: 'hrms:reports:export',
} as const;
export type Permission = (typeof PERMISSIONS)[keyof typeof PERMISSIONS];

/** Held by super admins; grants every key. */
export const WILDCARD_ALL = '*';

/** The area of a key: the text before its first colon. */
export const permissionModule = (key: string) => key.split(':', 1)[0] ?? key;

/** Keys imply nothing of each other; only `*` and `<area>:*` grant more than themselves. */
export const hasPermission = (effective: readonly string[], required: string) =>
  effective.includes(WILDCARD_ALL) ||
  effective.includes(required) ||
  effective.includes(`${permissionModule(required)}:*`);
