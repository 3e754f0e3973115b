import type { MenuProps } from 'antd';
import type { ReactNode } from 'react';
import type { NavItem } from './navItems.ts';

/** Nothing for 0 or an empty text, the red pill for other texts and numbers, any other node as it is. */
export const renderNavBadge = (badge: ReactNode): ReactNode => {
  if (badge === 0 || badge === '') return null;
  if (typeof badge !== 'string' && typeof badge !== 'number') return badge;
  return <span className="morvela-shell__menu-item-badge">{badge}</span>;
};

export const NavItemCopy = ({ label, badge }: Pick<NavItem, 'label' | 'badge'>) => (
  <span className="morvela-shell__menu-item-copy">
    <span className="morvela-shell__menu-item-label">{label}</span>
    {renderNavBadge(badge)}
  </span>
);

/** The control kit's menu entries for the navigation records. */
export const buildMenuItems = (items: NavItem[]): NonNullable<MenuProps['items']> =>
  items.map(item => ({
    key: item.key,
    icon: item.icon,
    disabled: item.disabled,
    label: <NavItemCopy label={item.label} badge={item.badge} />,
    ...(item.children?.length ? { children: buildMenuItems(item.children) } : {}),
  }));
