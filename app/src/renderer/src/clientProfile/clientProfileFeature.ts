import { PERMISSIONS } from '@morvela/contract/permissions';
import type { Feature } from '../Feature.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';

export const clientProfileFeature = {
  screens: [
    {
      path: `${NAV_PATHS.clients}/:id`,
      opensTo: [PERMISSIONS.CLIENTS_VIEW],
      view: () => import('./ClientProfilePage.tsx').then(file => file.ClientProfilePage),
      leadsTo: `${NAV_PATHS.taskTriage}/:id`,
    },
  ],
} satisfies Feature;
