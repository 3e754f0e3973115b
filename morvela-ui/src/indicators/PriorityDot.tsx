import type { ComponentProps } from 'react';
import { cn } from '../theme/cn.ts';
import { priorityConfig, type PriorityLevel } from '../theme/tones.ts';

export type PriorityDotProps = Omit<ComponentProps<'span'>, 'children'> & {
  level: PriorityLevel;
  /** Replaces the level's own word. */
  label?: string;
  showLabel?: boolean;
};

export function PriorityDot({ level, label, showLabel = true, className, ...rest }: PriorityDotProps) {
  const look = priorityConfig[level];
  return (
    <span
      {...rest}
      className={cn('inline-flex items-center gap-1.5 text-sm font-medium', look.text, className)}
    >
      <span className={cn('size-[7px] shrink-0 rounded-full', look.dot)} />
      {showLabel && (label ?? look.label)}
    </span>
  );
}
