import type { Feature } from '../Feature.ts';
import { comingSoon } from '../loading/comingSoon.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';

export const helpFeature = {
  screens: [{ path: NAV_PATHS.help, opensTo: 'everybody', view: comingSoon }],
} satisfies Feature;
