import { ToolbarMenu, ToolbarMenuItem, ToolbarMenuTrigger } from '@morvela/ui';
import { type ReactNode, useState } from 'react';

type Props<Value> = {
  icon: ReactNode;
  /** Says what is chosen. */
  label: string;
  value: Value;
  /** The first one stands for no filter. */
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
};

/** One of a few values to filter by. */
export const FilterMenu = <Value extends string | undefined>(props: Props<Value>) => {
  const { icon, label, value, options, onChange } = props;
  const [isOpen, setIsOpen] = useState(false);
  const menu = (
    <div role="menu" aria-label={label} className="flex max-h-80 flex-col overflow-y-auto">
      {options.map(option => (
        <ToolbarMenuItem
          key={option.value ?? ''}
          label={option.label}
          selected={option.value === value}
          onClick={() => {
            onChange(option.value);
            setIsOpen(false);
          }}
        />
      ))}
    </div>
  );
  return (
    <ToolbarMenu open={isOpen} onOpenChange={setIsOpen} content={menu}>
      <ToolbarMenuTrigger icon={icon} label={label} active={value !== options[0]?.value} open={isOpen} />
    </ToolbarMenu>
  );
};
