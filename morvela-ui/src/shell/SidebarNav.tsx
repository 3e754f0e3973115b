import ChevronDown from 'lucide-react/icons/chevron-down';
import { type KeyboardEvent, useState } from 'react';
import { walkItems } from '../controls/walkItems.ts';
import { WithOverlays } from '../controls/WithOverlays.tsx';
import { buildMenuItems } from './buildMenuItems.tsx';
import { buildItemMap, type NavItem, type NavSection } from './navItems.ts';
import { SidebarMenu } from './SidebarMenu.tsx';

export type SidebarNavProps = {
  navSections: NavSection[];
  selectedKey?: string;
  openKeys: string[];
  onOpenChange: (keys: string[]) => void;
  onNavigate: (href: string, item: NavItem) => void;
  collapsed?: boolean;
};

const startsOpen = (section: NavSection) => section.defaultOpen ?? true;

const walk = (event: KeyboardEvent<HTMLElement>) =>
  walkItems(event, [...event.currentTarget.querySelectorAll<HTMLElement>('button:not([disabled])')]);

export function SidebarNav({
  navSections,
  selectedKey,
  openKeys,
  onOpenChange,
  onNavigate,
  collapsed = false,
}: SidebarNavProps) {
  const [openSections, setOpenSections] = useState(() =>
    Object.fromEntries(navSections.map(section => [section.key, startsOpen(section)])),
  );
  const openItem = (key: string) => {
    const item = buildItemMap(navSections).get(key);
    if (item && !item.disabled) onNavigate(item.href, item);
  };

  return (
    <nav className="morvela-shell__nav">
      {navSections.map(section => {
        const hasHeading = Boolean(section.label) && !collapsed;
        const isCollapsible = hasHeading && Boolean(section.collapsible);
        const isOpen = !isCollapsible || (openSections[section.key] ?? startsOpen(section));
        const menu = (
          <div role="presentation" onKeyDown={walk}>
            <SidebarMenu
              items={section.items}
              selectedKey={selectedKey}
              openKeys={openKeys}
              onOpenChange={onOpenChange}
              onChoose={openItem}
            />
          </div>
        );
        return (
          <section key={section.key} className="morvela-shell__nav-section">
            {isCollapsible && (
              <button
                type="button"
                className="morvela-shell__nav-section-toggle"
                aria-expanded={isOpen}
                onClick={() => setOpenSections({ ...openSections, [section.key]: !isOpen })}
              >
                {section.label}
                <ChevronDown className="morvela-shell__nav-section-chevron" size={16} aria-hidden />
              </button>
            )}
            {hasHeading && !isCollapsible && (
              <div className="morvela-shell__nav-section-label">{section.label}</div>
            )}
            {collapsed ? (
              // It names its entries and opens their submenus as pop-ups under the pointer.
              <WithOverlays fallback={menu}>
                {({ Menu }) => (
                  <Menu
                    className="morvela-shell__menu"
                    mode="inline"
                    inlineCollapsed
                    items={buildMenuItems(section.items)}
                    selectedKeys={selectedKey === undefined ? [] : [selectedKey]}
                    onClick={({ key }) => openItem(key)}
                  />
                )}
              </WithOverlays>
            ) : (
              isOpen && menu
            )}
          </section>
        );
      })}
    </nav>
  );
}
