import type { Feature } from '../Feature.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';

export const helpFeature = {
  screens: [
    {
      path: NAV_PATHS.help,
      opensTo: 'everybody',
      view: () => import('./HelpPage.tsx').then(file => file.HelpPage),
    },
  ],
} satisfies Feature;
