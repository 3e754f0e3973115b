import type { ReactNode } from 'react';
import { ToolbarIcon } from './ToolbarIcon.tsx';
import { triggerClass } from './triggerClass.ts';

export type ToolbarToggleButtonProps = {
  icon: ReactNode;
  label: ReactNode;
  active: boolean;
  onClick: () => void;
};

export function ToolbarToggleButton({ icon, label, active, onClick }: ToolbarToggleButtonProps) {
  return (
    <button type="button" aria-pressed={active} onClick={onClick} className={triggerClass(active)}>
      <ToolbarIcon>{icon}</ToolbarIcon>
      {label}
    </button>
  );
}
