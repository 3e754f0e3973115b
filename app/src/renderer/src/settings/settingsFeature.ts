import { PERMISSIONS } from '@morvela/contract/permissions';
import { Settings } from 'lucide-react';
import type { Feature } from '../Feature.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';

export const settingsFeature = {
  screens: [
    {
      path: NAV_PATHS.settings,
      opensTo: 'everybody',
      view: () => import('./SettingsPage.tsx').then(file => file.SettingsPage),
      sidebar: {
        section: 'admin',
        label: 'settings',
        icon: Settings,
        landsOnlyWith: [PERMISSIONS.SETTINGS_VIEW],
      },
    },
  ],
  frames: {
    'settings-changed': () => [
      { type: 'Firm', id: 'CURRENT' },
      { type: 'FirmSettings', id: 'CURRENT' },
      { type: 'FirmSettings', id: 'HUDDLES' },
      'BankAccount',
      'RolePermissions',
    ],
  },
} satisfies Feature;
