import { PERMISSIONS } from '@morvela/contract/permissions';
import { UserCog } from 'lucide-react';
import type { Feature } from '../Feature.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import type { usersApi } from '../users/usersApi.ts';

const opensTo = [PERMISSIONS.USERS_VIEW];

export const peopleFeature = {
  screens: [
    {
      path: NAV_PATHS.userManagement,
      opensTo,
      view: () => import('./UserManagementPage.tsx').then(file => file.UserManagementPage),
      sidebar: { section: 'admin', label: 'userManagement', icon: UserCog },
    },
    {
      path: `${NAV_PATHS.userManagement}/:id`,
      opensTo,
      personInPath: 'id',
      view: () => import('./profile/UserProfilePage.tsx').then(file => file.UserProfilePage),
    },
  ],
  ownErrors: ['inviteUser', 'reactivateUser'] satisfies (keyof typeof usersApi.endpoints)[],
} satisfies Feature;
