import { Button, Tooltip } from '@morvela/ui';
import { PanelLeftClose, PanelLeftOpen } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { IS_MAC } from '../app/platform.ts';
import { HistoryNav } from './HistoryNav.tsx';
import '../app/windowDrag.css';

type Props = { sidebarCollapsed: boolean; onToggleSidebar: () => void; actions?: ReactNode };

/** Stands in for the system's own title bar: it moves the window and leaves room for the window's controls. */
export const TitleBar = ({ sidebarCollapsed, onToggleSidebar, actions }: Props) => {
  const { t } = useTranslation('common');
  const toggleLabel = t(sidebarCollapsed ? 'actions.expandSidebar' : 'actions.collapseSidebar');
  const PanelIcon = sidebarCollapsed ? PanelLeftOpen : PanelLeftClose;
  return (
    <header className="app-titlebar window-drag" data-platform={IS_MAC ? 'mac' : 'other'}>
      <div className="app-titlebar__start">
        {IS_MAC && <span className="app-titlebar__divider" />}
        <HistoryNav />
        <span className="app-titlebar__divider" />
        <Tooltip title={toggleLabel} placement="bottom">
          <Button
            variant="text"
            size="small"
            aria-label={toggleLabel}
            onClick={onToggleSidebar}
            icon={<PanelIcon size={16} />}
          />
        </Tooltip>
      </div>
      {actions && <div className="app-titlebar__actions">{actions}</div>}
    </header>
  );
};
