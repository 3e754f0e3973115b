import { PERMISSIONS } from '@morvela/contract/permissions';
import { CalendarClock } from 'lucide-react';
import type { Feature } from '../Feature.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import type { hrmsApi } from './hrmsApi.ts';

export const hrmsFeature = {
  screens: [
    {
      path: NAV_PATHS.hrms,
      opensTo: [PERMISSIONS.HRMS_VIEW],
      view: () => import('./HrmsPage.tsx').then(file => file.HrmsPage),
      sidebar: { section: 'admin', label: 'hrms', icon: CalendarClock },
    },
  ],
  // It runs by itself every few minutes, and nobody at the desk could do anything about it.
  ownErrors: ['recordActivity'] satisfies (keyof typeof hrmsApi.endpoints)[],
  beforeLogout: async () => {
    const { endActivityForLogout } = await import('./workspace/activityTracking.ts');
    await endActivityForLogout();
  },
} satisfies Feature;
