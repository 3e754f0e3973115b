import PanelLeft from 'lucide-react/icons/panel-left';
import { useMemo, useState, type CSSProperties, type ReactNode } from 'react';
import { Button } from '../controls/Button.tsx';
import { cn } from '../theme/cn.ts';
import { AppShellContent } from './AppShellContent.tsx';
import { getTitleFallback } from './getTitleFallback.ts';
import { matchAppShellRoute } from './matchAppShellRoute.ts';
import type { NavItem, NavSection } from './navItems.ts';
import { Sidebar, type ShellBrand } from './Sidebar.tsx';
import type { ShellAction } from './SidebarActions.tsx';
import type { ShellWorkspace } from './SidebarWorkspace.tsx';
import { SidebarDrawer } from './SidebarDrawer.tsx';
import { Topbar, type ShellUser } from './Topbar.tsx';
import { useIsMobile } from './useIsMobile.ts';

export type AppShellProps = ShellBrand & {
  workspace?: ShellWorkspace;
  navSections: NavSection[];
  bottomActions?: ShellAction[];
  currentPath: string;
  onNavigate: (href: string, item: NavItem) => void;
  topbarTitle?: ReactNode;
  topbarActions?: ReactNode;
  topbarLeading?: ReactNode;
  user?: ShellUser;
  children?: ReactNode;
  defaultCollapsed?: boolean;
  /** When given, the caller controls the rail; the shell has no control of its own for it. */
  collapsed?: boolean;
  onCollapsedChange?: (collapsed: boolean) => void;
  /** In a narrow window the sidebar lies over the page. When given, the caller opens it. */
  drawerOpen?: boolean;
  onDrawerOpenChange?: (open: boolean) => void;
  contentClassName?: string;
  contentStyle?: CSSProperties;
  /** Accepted without effect. */
  topbarMeta?: ReactNode;
  /** Accepted without effect. */
  topbarCollapseTrigger?: boolean;
};

export function AppShell({
  navSections,
  currentPath,
  onNavigate,
  topbarTitle,
  topbarActions,
  topbarLeading,
  user,
  children,
  defaultCollapsed = false,
  collapsed,
  drawerOpen,
  onDrawerOpenChange,
  contentClassName,
  contentStyle,
  appName,
  logo,
  logoCollapsed,
  brandIcon,
  workspace,
  bottomActions,
}: AppShellProps) {
  const isMobile = useIsMobile();
  const [startedCollapsed] = useState(defaultCollapsed);
  const [isOwnDrawerOpen, setIsOwnDrawerOpen] = useState(false);
  if (isOwnDrawerOpen && !isMobile) setIsOwnDrawerOpen(false);
  const isDrawerOpen = drawerOpen ?? isOwnDrawerOpen;
  const setIsDrawerOpen = (open: boolean) => {
    setIsOwnDrawerOpen(open);
    onDrawerOpenChange?.(open);
  };

  const route = useMemo(() => matchAppShellRoute(navSections, currentPath), [navSections, currentPath]);
  // What the user opens and closes holds until the route changes.
  const [opened, setOpened] = useState({ route, keys: route.openKeys });
  const openKeys = opened.route === route ? opened.keys : route.openKeys;

  const isRailCollapsed = !isMobile && (collapsed ?? startedCollapsed);
  const sidebar = (
    <Sidebar
      appName={appName}
      logo={logo}
      logoCollapsed={logoCollapsed}
      brandIcon={brandIcon}
      workspace={workspace}
      navSections={navSections}
      bottomActions={bottomActions}
      selectedKey={route.selectedKey}
      openKeys={openKeys}
      onOpenChange={keys => setOpened({ route, keys })}
      onNavigate={(href, item) => {
        onNavigate(href, item);
        setIsDrawerOpen(false);
      }}
      collapsed={isRailCollapsed}
    />
  );

  return (
    <div className="morvela-shell">
      {isMobile ? (
        <SidebarDrawer open={isDrawerOpen} onClose={() => setIsDrawerOpen(false)}>
          {sidebar}
        </SidebarDrawer>
      ) : (
        <aside className={cn('morvela-shell__sider', isRailCollapsed && 'is-collapsed')}>{sidebar}</aside>
      )}
      <div className="morvela-shell__layout">
        <Topbar
          appName={appName}
          title={getTitleFallback({ appName, topbarTitle, activeLabel: route.activeItem?.label })}
          actions={topbarActions}
          leading={
            isMobile ? (
              <>
                <Button
                  variant="text"
                  aria-label="Open navigation"
                  icon={<PanelLeft size={18} />}
                  onClick={() => setIsDrawerOpen(true)}
                />
                {topbarLeading}
              </>
            ) : (
              topbarLeading
            )
          }
          user={user}
        />
        <AppShellContent className={contentClassName} style={contentStyle}>
          {children}
        </AppShellContent>
      </div>
    </div>
  );
}
