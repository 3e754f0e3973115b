import { PERMISSIONS } from '@morvela/contract/permissions';
import { Users } from 'lucide-react';
import type { Feature } from '../Feature.ts';
import { comingSoon } from '../loading/comingSoon.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import { bulkImportReducer } from './bulkImportSlice.ts';
import type { clientsApi } from './clientsApi.ts';

const opensTo = [PERMISSIONS.CLIENTS_VIEW];

export const clientsFeature = {
  screens: [
    {
      path: NAV_PATHS.clients,
      opensTo,
      view: () => import('./ClientsPage.tsx').then(file => file.ClientsPage),
      sidebar: { section: 'main', label: 'clients', icon: Users },
    },
    { path: `${NAV_PATHS.clients}/:id`, opensTo, view: comingSoon },
  ],
  ownErrors: ['createClient', 'bulkImportClients'] satisfies (keyof typeof clientsApi.endpoints)[],
  slices: { bulkImport: bulkImportReducer },
} satisfies Feature;
