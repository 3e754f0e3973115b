import type { ReactNode } from 'react';

export type ToolbarMenuClearButtonProps = { label: ReactNode; onClick: () => void };

/** The last row of a menu, which takes its choice back. */
export function ToolbarMenuClearButton({ label, onClick }: ToolbarMenuClearButtonProps) {
  return (
    <button
      type="button"
      role="menuitem"
      onClick={onClick}
      className="mt-1 w-full cursor-pointer border-t border-border-default px-2.5 pt-2 pb-1 text-left text-xs font-medium text-neutral-500 hover:text-primary-600 focus-visible:outline-2 focus-visible:-outline-offset-2 focus-visible:outline-primary-600"
    >
      {label}
    </button>
  );
}
