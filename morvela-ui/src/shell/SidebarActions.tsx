import type { ReactNode } from 'react';
import { Button } from '../controls/Button.tsx';

/** A button at the foot of the sidebar. */
export type ShellAction = {
  key: string;
  label: ReactNode;
  icon: ReactNode;
  onClick?: () => void;
  /** Makes the button a link. */
  href?: string;
};

type SidebarActionsProps = { actions?: ShellAction[]; collapsed?: boolean };

export function SidebarActions({ actions, collapsed = false }: SidebarActionsProps) {
  if (!actions?.length) return null;
  return (
    <div className="morvela-shell__actions">
      {actions.map(({ key, label, icon, onClick, href }) => (
        <Button
          key={key}
          variant="text"
          className="morvela-shell__action-button"
          icon={icon}
          href={href}
          onClick={() => onClick?.()}
        >
          {collapsed ? <span className="sr-only">{label}</span> : label}
        </Button>
      ))}
    </div>
  );
}
