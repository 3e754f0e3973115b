import Check from 'lucide-react/icons/check';
import type { ReactNode } from 'react';
import { cn } from '../theme/cn.ts';

export type ToolbarMenuItemProps = { label: ReactNode; selected: boolean; onClick: () => void };

export function ToolbarMenuItem({ label, selected, onClick }: ToolbarMenuItemProps) {
  return (
    <button
      type="button"
      role="menuitemcheckbox"
      aria-checked={selected}
      onClick={onClick}
      className={cn(
        'flex w-full cursor-pointer items-center justify-between gap-6 rounded px-2.5 py-1.5 text-left text-[13px] hover:bg-primary-50',
        'focus-visible:bg-primary-50 focus-visible:outline-2 focus-visible:-outline-offset-2 focus-visible:outline-primary-600',
        selected ? 'font-semibold text-primary-600' : 'text-neutral-700',
      )}
    >
      <span className="min-w-0 wrap-anywhere">{label}</span>
      {selected && <Check size={14} aria-hidden className="shrink-0" />}
    </button>
  );
}
