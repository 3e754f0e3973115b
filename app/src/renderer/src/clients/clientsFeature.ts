import { PERMISSIONS } from '@morvela/contract/permissions';
import { Users } from 'lucide-react';
import type { Feature } from '../Feature.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import { bulkImportReducer } from './bulkImportSlice.ts';

export const clientsFeature = {
  screens: [
    {
      path: NAV_PATHS.clients,
      opensTo: [PERMISSIONS.CLIENTS_VIEW],
      view: () => import('./ClientsPage.tsx').then(file => file.ClientsPage),
      sidebar: { section: 'main', label: 'clients', icon: Users },
      leadsTo: `${NAV_PATHS.clients}/:id`,
    },
  ],
  slices: { bulkImport: bulkImportReducer },
} satisfies Feature;
