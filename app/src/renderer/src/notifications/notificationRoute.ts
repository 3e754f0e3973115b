import { screenSettings } from '../../../shared/buildSettings.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';

/** The first that fits wins, so the longer path stands first. */
const HRMS_TAB_BY_PREFIX = [
  ['/hrms/leave/requests', 'leave'],
  ['/hrms/leave', 'me'],
  ['/hrms/attendance', 'attendance'],
  ['/hrms/employees', 'employees'],
] as const;

const KNOWN_ROOTS = Object.values(NAV_PATHS);

const isUnder = (link: string, root: string) =>
  link === root || link.startsWith(`${root}/`) || link.startsWith(`${root}?`);

const pointsToCircle = (link: string) =>
  isUnder(link, NAV_PATHS.circle) ||
  (isUnder(link, NAV_PATHS.mdm) && new URLSearchParams(link.split('?')[1]).get('tab') === 'circle');

/** The screen that a notification's link opens, or null: a link may name only screens of this application. */
export const resolveNotificationRoute = (
  linkPath: string | null,
  circleEnabled = screenSettings.circleEnabled,
) => {
  if (!linkPath?.startsWith('/') || linkPath.startsWith('//')) return null;
  if (!circleEnabled && pointsToCircle(linkPath)) return null;
  const tab = HRMS_TAB_BY_PREFIX.find(([prefix]) => isUnder(linkPath, prefix))?.[1];
  if (tab) return `${NAV_PATHS.hrms}?tab=${tab}`;
  return KNOWN_ROOTS.some(root => isUnder(linkPath, root)) ? linkPath : null;
};
