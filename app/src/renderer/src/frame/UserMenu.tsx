import { getInitials } from '@morvela/ui';
import { CircleUser, LogOut, Settings } from 'lucide-react';
import { useRef } from 'react';
import { mayLeave, useLeavingNavigate } from '../forms/leaving.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import type { AuthUser } from '../session/authSlice.ts';
import { useLogout } from '../session/useLogout.ts';
import { ButtonMenu } from '../widgets/ButtonMenu.tsx';
import { BELOW_TITLE_BAR } from '../window/belowTitleBar.ts';

export const UserMenu = ({ user }: { user: AuthUser }) => {
  const navigate = useLeavingNavigate();
  const logout = useLogout();
  const leave = async () => {
    if (await mayLeave()) await logout();
  };
  const button = useRef<HTMLButtonElement>(null);
  const initials = getInitials(user.name);
  return (
    <ButtonMenu
      button={button}
      align={BELOW_TITLE_BAR}
      menu={{
        className: 'app-user-menu',
        items: [
          {
            key: 'user',
            disabled: true,
            label: (
              <span className="app-user-menu__person">
                <span className="app-user-menu__initials">{initials}</span>
                <span className="app-user-menu__copy">
                  <span className="app-user-menu__name">{user.name}</span>
                  <span className="app-user-menu__email">{user.email}</span>
                </span>
              </span>
            ),
          },
          { type: 'divider' },
          {
            key: 'profile',
            label: 'My Profile',
            icon: <CircleUser size={16} />,
            onClick: () => void navigate(`${NAV_PATHS.userManagement}/${user.id}`),
          },
          {
            key: 'settings',
            label: 'Settings',
            icon: <Settings size={16} />,
            onClick: () => void navigate(NAV_PATHS.settings),
          },
          { type: 'divider' },
          {
            key: 'logout',
            label: 'Log Out',
            icon: <LogOut size={16} />,
            onClick: () => void leave(),
          },
        ],
      }}
    >
      <button
        ref={button}
        type="button"
        className="app-user-button"
        aria-label={user.name}
        data-initials={initials}
      />
    </ButtonMenu>
  );
};
