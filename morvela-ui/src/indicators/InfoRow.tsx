import type { ReactNode } from 'react';
import { cn } from '../theme/cn.ts';
import { SPAN_CLASS, toneClass } from '../theme/tones.ts';

export type InfoRowProps = {
  label: ReactNode;
  value: ReactNode;
  tone?: keyof typeof toneClass;
  mono?: boolean;
  /** A cell of an info grid, in place of a box of its own. */
  bare?: boolean;
  span?: keyof typeof SPAN_CLASS;
  className?: string;
};

export function InfoRow({
  label,
  value,
  tone = 'default',
  mono = false,
  bare = false,
  span = 1,
  className,
}: InfoRowProps) {
  return (
    <div
      className={cn(
        'min-w-0 px-3 py-2.5',
        bare ? 'border-r border-b' : 'rounded-lg border bg-surface-card',
        SPAN_CLASS[span],
        className,
      )}
    >
      <div className={cn('mb-0.5 text-xs', bare ? 'text-neutral-500' : 'text-neutral-400')}>{label}</div>
      <div
        className={cn('min-w-0 text-[13px] font-medium wrap-anywhere', mono && 'font-mono', toneClass[tone])}
      >
        {value}
      </div>
    </div>
  );
}
