import ChevronDown from 'lucide-react/icons/chevron-down';
import type { ComponentProps, ReactNode } from 'react';
import { cn } from '../theme/cn.ts';
import { ToolbarIcon } from './ToolbarIcon.tsx';
import { triggerClass } from './triggerClass.ts';

export type ToolbarMenuTriggerProps = Omit<ComponentProps<'button'>, 'value'> & {
  icon: ReactNode;
  label: ReactNode;
  /** A count, shown in a bubble. */
  value?: string;
  active: boolean;
  open: boolean;
};

/** The button that a `ToolbarMenu` hangs on; the menu reaches it through its reference. */
export function ToolbarMenuTrigger({ icon, label, value, active, open, ...rest }: ToolbarMenuTriggerProps) {
  return (
    <button
      {...rest}
      type="button"
      aria-haspopup="menu"
      aria-expanded={open}
      className={triggerClass(active)}
    >
      <ToolbarIcon>{icon}</ToolbarIcon>
      <span className="max-w-52 min-w-0 truncate">{label}</span>
      {value && (
        <span className="flex h-[18px] items-center rounded-full bg-primary-600 px-1.5 text-xs font-semibold text-white">
          {value}
        </span>
      )}
      <ChevronDown size={14} aria-hidden className={cn('transition-transform', open && 'rotate-180')} />
    </button>
  );
}
