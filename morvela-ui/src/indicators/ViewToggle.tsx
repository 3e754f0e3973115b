import type { ReactNode } from 'react';
import { cn } from '../theme/cn.ts';

export type ViewToggleOption<Key extends string = string> = {
  key: Key;
  label: ReactNode;
  icon?: ReactNode;
  /** Shown to whoever points at it, for where its label may be hidden. */
  title?: string;
};

export type ViewToggleProps<Key extends string = string> = {
  options: ViewToggleOption<Key>[];
  value: NoInfer<Key>;
  onChange: (key: Key) => void;
  className?: string;
};

export function ViewToggle<Key extends string>({
  options,
  value,
  onChange,
  className,
}: ViewToggleProps<Key>) {
  return (
    <div className={cn('inline-flex gap-0.5 rounded-lg bg-neutral-100/60 p-0.5', className)}>
      {options.map(({ key, label, icon, title }) => (
        <button
          key={key}
          type="button"
          title={title}
          aria-pressed={key === value}
          onClick={() => onChange(key)}
          className={cn(
            'inline-flex cursor-pointer items-center gap-1.5 rounded px-3 py-1.5 text-sm whitespace-nowrap transition-colors',
            'focus-visible:outline-2 focus-visible:outline-primary-600',
            key === value
              ? 'bg-surface-card font-semibold text-neutral-900 shadow-sm'
              : 'font-medium text-neutral-600 hover:text-neutral-900',
          )}
        >
          {icon}
          {label}
        </button>
      ))}
    </div>
  );
}
