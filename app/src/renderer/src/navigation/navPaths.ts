import { PERMISSIONS } from '@morvela/contract/permissions';
import { INBOX_CHANNEL_PERMISSIONS } from '../inbox/inboxChannels.ts';

export const NAV_PATHS = {
  passwordChange: '/password-change',
  kyc: '/kyc',
  dashboard: '/dashboard',
  inbox: '/inbox',
  mdm: '/mdm',
  circle: '/circle',
  taskTriage: '/task-triage',
  clients: '/clients',
  knowledgebase: '/knowledgebase',
  finances: '/finances',
  userManagement: '/user-management',
  hrms: '/hrms',
  settings: '/settings',
  help: '/help',
  forum: '/forum',
  forumJoin: '/forum/join',
  forumQuestion: '/forum/q',
  forumMember: '/forum/u',
  forumModeration: '/forum/moderation',
} as const;

/**
 * Where a person lands who may not see what they asked for: the first screen that any one of its keys opens.
 * Each path's own route must admit the same keys, or the person is sent in circles.
 */
const LANDING_ROUTES: readonly { path: string; permissions: readonly string[] }[] = [
  { path: NAV_PATHS.dashboard, permissions: [PERMISSIONS.DASHBOARD_VIEW] },
  { path: NAV_PATHS.inbox, permissions: INBOX_CHANNEL_PERMISSIONS },
  { path: NAV_PATHS.mdm, permissions: [PERMISSIONS.INBOX_VIEW] },
  { path: NAV_PATHS.taskTriage, permissions: [PERMISSIONS.TASKS_VIEW_ASSIGNED, PERMISSIONS.TASKS_VIEW_ALL] },
  { path: NAV_PATHS.clients, permissions: [PERMISSIONS.CLIENTS_VIEW] },
  { path: NAV_PATHS.knowledgebase, permissions: [PERMISSIONS.KNOWLEDGEBASE_VIEW] },
  { path: NAV_PATHS.finances, permissions: [PERMISSIONS.FINANCES_VIEW] },
  { path: NAV_PATHS.userManagement, permissions: [PERMISSIONS.USERS_VIEW] },
  { path: NAV_PATHS.hrms, permissions: [PERMISSIONS.HRMS_VIEW] },
  { path: NAV_PATHS.settings, permissions: [PERMISSIONS.SETTINGS_VIEW] },
];

/** Every signed-in person may open the help, so this always ends. */
export const landingPath = (hasAny: (keys: readonly string[]) => boolean): string =>
  LANDING_ROUTES.find(route => hasAny(route.permissions))?.path ?? NAV_PATHS.help;
