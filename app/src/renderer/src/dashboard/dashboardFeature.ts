import { PERMISSIONS } from '@morvela/contract/permissions';
import { LayoutGrid } from 'lucide-react';
import type { Feature } from '../Feature.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';

export const dashboardFeature = {
  screens: [
    {
      path: NAV_PATHS.dashboard,
      opensTo: [PERMISSIONS.DASHBOARD_VIEW],
      view: () => import('./DashboardPage.tsx').then(file => file.DashboardPage),
      sidebar: { section: 'main', label: 'dashboard', icon: LayoutGrid },
      leadsTo: NAV_PATHS.taskTriage,
    },
  ],
} satisfies Feature;
