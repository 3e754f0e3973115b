import type { ReactNode } from 'react';
import { cn } from '../theme/cn.ts';
import { SidebarActions, type ShellAction } from './SidebarActions.tsx';
import { SidebarNav, type SidebarNavProps } from './SidebarNav.tsx';
import { SidebarWorkspace, type ShellWorkspace } from './SidebarWorkspace.tsx';

export type ShellBrand = {
  appName: string;
  logo?: ReactNode;
  logoCollapsed?: ReactNode;
  brandIcon?: ReactNode;
};

export type SidebarProps = ShellBrand &
  SidebarNavProps & { workspace?: ShellWorkspace; bottomActions?: ShellAction[] };

const BrandLogo = ({ children }: { children: ReactNode }) => (
  <div className="morvela-shell__brand-logo">{children}</div>
);

const ExpandedBrand = ({ appName, logo, brandIcon }: ShellBrand) => {
  if (logo) return <BrandLogo>{logo}</BrandLogo>;
  return (
    <>
      {brandIcon && <BrandLogo>{brandIcon}</BrandLogo>}
      <div className="morvela-shell__brand-title">{appName}</div>
    </>
  );
};

const CollapsedBrand = ({ appName, logoCollapsed, brandIcon }: ShellBrand) => {
  const picture = logoCollapsed ?? brandIcon;
  if (picture) return <BrandLogo>{picture}</BrandLogo>;
  return <div className="morvela-shell__brand-mark">{appName.charAt(0)}</div>;
};

export function Sidebar({
  workspace,
  bottomActions,
  collapsed = false,
  appName,
  logo,
  logoCollapsed,
  brandIcon,
  ...nav
}: SidebarProps) {
  const Brand = collapsed ? CollapsedBrand : ExpandedBrand;
  return (
    <div className={cn('morvela-shell__sidebar', collapsed && 'is-collapsed')}>
      <div className="morvela-shell__brand">
        <Brand appName={appName} logo={logo} logoCollapsed={logoCollapsed} brandIcon={brandIcon} />
      </div>
      <SidebarWorkspace workspace={workspace} collapsed={collapsed} />
      <SidebarNav {...nav} collapsed={collapsed} />
      <SidebarActions actions={bottomActions} collapsed={collapsed} />
    </div>
  );
}
