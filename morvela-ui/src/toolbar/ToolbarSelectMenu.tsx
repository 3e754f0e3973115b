import { useState, type ReactNode } from 'react';
import { ToolbarMenu } from './ToolbarMenu.tsx';
import { ToolbarMenuClearButton } from './ToolbarMenuClearButton.tsx';
import { ToolbarMenuItem } from './ToolbarMenuItem.tsx';
import { ToolbarMenuTrigger } from './ToolbarMenuTrigger.tsx';

export type ToolbarSelectMenuProps = {
  icon: ReactNode;
  placeholder: ReactNode;
  value?: string;
  options: readonly { value: string; label: ReactNode }[];
  /** Called without a value when the choice is taken back. */
  onChange: (value?: string) => void;
  clearLabel?: ReactNode;
  emptyLabel?: ReactNode;
};

/** A single-choice filter for a toolbar. */
export function ToolbarSelectMenu({
  icon,
  placeholder,
  value,
  options,
  onChange,
  clearLabel,
  emptyLabel = 'No options',
}: ToolbarSelectMenuProps) {
  const [open, setOpen] = useState(false);
  const isActive = Boolean(value);

  const choose = (next?: string) => {
    onChange(next);
    setOpen(false);
  };

  const menu = (
    <div role="menu" className="flex flex-col">
      {options.length === 0 ? (
        <div className="px-2.5 py-1.5 text-[13px] text-neutral-400">{emptyLabel}</div>
      ) : (
        <div className="max-h-64 overflow-y-auto">
          {options.map(option => (
            <ToolbarMenuItem
              key={option.value}
              label={option.label}
              selected={option.value === value}
              onClick={() => choose(option.value === value ? undefined : option.value)}
            />
          ))}
        </div>
      )}
      {isActive && clearLabel && <ToolbarMenuClearButton label={clearLabel} onClick={() => choose()} />}
    </div>
  );

  return (
    <ToolbarMenu open={open} onOpenChange={setOpen} content={menu}>
      <ToolbarMenuTrigger
        icon={icon}
        label={options.find(option => option.value === value)?.label ?? placeholder}
        active={isActive}
        open={open}
      />
    </ToolbarMenu>
  );
}
