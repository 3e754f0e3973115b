import { PERMISSIONS } from '@morvela/contract/permissions';
import { UserCog } from 'lucide-react';
import type { Feature } from '../Feature.ts';
import { comingSoon } from '../loading/comingSoon.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';

const opensTo = [PERMISSIONS.USERS_VIEW];

export const usersFeature = {
  screens: [
    {
      path: NAV_PATHS.userManagement,
      opensTo,
      view: comingSoon,
      sidebar: { section: 'admin', label: 'userManagement', icon: UserCog },
    },
    { path: `${NAV_PATHS.userManagement}/:id`, opensTo, personInPath: 'id', view: comingSoon },
  ],
} satisfies Feature;
