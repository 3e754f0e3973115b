import { PERMISSIONS } from '@morvela/contract/permissions';
import { Settings } from 'lucide-react';
import type { Feature } from '../Feature.ts';
import { comingSoon } from '../loading/comingSoon.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';

export const settingsFeature = {
  screens: [
    {
      path: NAV_PATHS.settings,
      opensTo: 'everybody',
      view: comingSoon,
      sidebar: {
        section: 'admin',
        label: 'settings',
        icon: Settings,
        landsOnlyWith: [PERMISSIONS.SETTINGS_VIEW],
      },
    },
  ],
} satisfies Feature;
