import { PERMISSIONS } from '@morvela/contract/permissions';
import { IndianRupee } from 'lucide-react';
import type { Feature } from '../Feature.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';

const opensTo = [PERMISSIONS.FINANCES_VIEW];

export const financesFeature = {
  screens: [
    {
      path: NAV_PATHS.finances,
      opensTo,
      view: () => import('./FinancesPage.tsx').then(file => file.FinancesPage),
      sidebar: { section: 'admin', label: 'finances', icon: IndianRupee },
    },
    {
      path: `${NAV_PATHS.finances}/:id`,
      opensTo,
      view: () => import('./detail/InvoiceDetailPage.tsx').then(file => file.InvoiceDetailPage),
    },
  ],
} satisfies Feature;
