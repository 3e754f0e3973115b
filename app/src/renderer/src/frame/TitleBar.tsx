import { PanelLeftClose, PanelLeftOpen } from 'lucide-react';
import type { ReactNode } from 'react';
import { commonTexts } from '../locales/enCommon.ts';
import { IS_MAC } from '../window/platform.ts';
import { TipArea } from '../widgets/TipArea.tsx';
import { ConnectionStatus } from './ConnectionStatus.tsx';
import { HistoryNav } from './HistoryNav.tsx';
import { TitleBarButton } from '../window/TitleBarButton.tsx';
import '../window/windowDrag.css';

type Props = { sidebarCollapsed: boolean; onToggleSidebar: () => void; actions?: ReactNode };

/** Stands in for the system's own title bar: it moves the window and leaves room for the window's controls. */
export const TitleBar = ({ sidebarCollapsed, onToggleSidebar, actions }: Props) => {
  const { t } = commonTexts;
  const toggleLabel = t(sidebarCollapsed ? 'actions.expandSidebar' : 'actions.collapseSidebar');
  const PanelIcon = sidebarCollapsed ? PanelLeftOpen : PanelLeftClose;
  return (
    <header className="app-titlebar window-drag" data-platform={IS_MAC ? 'mac' : 'other'}>
      <TipArea placement="bottom" className="contents">
        <div className="app-titlebar__start">
          {IS_MAC && <span className="app-titlebar__divider" />}
          <HistoryNav />
          <span className="app-titlebar__divider" />
          <TitleBarButton label={toggleLabel} onClick={onToggleSidebar}>
            <PanelIcon size={16} />
          </TitleBarButton>
        </div>
        <ConnectionStatus />
        {actions && <div className="app-titlebar__actions">{actions}</div>}
      </TipArea>
    </header>
  );
};
