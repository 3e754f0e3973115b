import { screens } from '../features.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';

/** Each path's own route admits the same rights, or people would be sent in circles. */
const LANDING_ROUTES = screens.flatMap(({ path, opensTo, sidebar }) => {
  const permissions = sidebar?.landsOnlyWith ?? opensTo;
  return sidebar && permissions !== 'everybody' ? [{ path, permissions }] : [];
});

/** Where a person lands who may not see what they asked for. Everybody may open the help, so this always ends. */
export const landingPath = (hasAny: (keys: readonly string[]) => boolean): string =>
  LANDING_ROUTES.find(route => hasAny(route.permissions))?.path ?? NAV_PATHS.help;
