import { ToolbarMenu, ToolbarMenuItem, ToolbarMenuTrigger } from '@morvela/ui';
import { type ReactNode, useState } from 'react';

type Props<Value extends string> = {
  icon: ReactNode;
  placeholder?: string;
  value?: Value;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
  ariaLabel: string;
  disabled?: boolean;
};

const showChosen = (list: HTMLElement | null) =>
  list?.querySelector('[aria-checked="true"]')?.scrollIntoView({ block: 'nearest' });

/** A compact choice for the line of a setting. */
export const SettingsMenuSelect = <Value extends string>({
  icon,
  placeholder = '',
  value,
  options,
  onChange,
  ariaLabel,
  disabled,
}: Props<Value>) => {
  const [isOpen, setIsOpen] = useState(false);
  const label = options.find(option => option.value === value)?.label ?? placeholder;
  const choose = (chosen: Value) => {
    setIsOpen(false);
    if (chosen !== value) onChange(chosen);
  };
  return (
    <ToolbarMenu
      open={isOpen}
      onOpenChange={setIsOpen}
      content={
        <div ref={showChosen} role="menu" aria-label={ariaLabel} className="max-h-64 overflow-y-auto">
          {options.map(option => (
            <ToolbarMenuItem
              key={option.value}
              label={option.label}
              selected={option.value === value}
              onClick={() => choose(option.value)}
            />
          ))}
        </div>
      }
    >
      <ToolbarMenuTrigger
        icon={icon}
        label={label}
        active={false}
        open={isOpen}
        disabled={disabled}
        aria-label={`${ariaLabel}: ${label}`}
      />
    </ToolbarMenu>
  );
};
