import type { ComponentProps } from 'react';
import { cn } from '../theme/cn.ts';
import { dotColors, sizeClasses, statusColors, type StatusTone } from '../theme/tones.ts';

export type StatusPillProps = ComponentProps<'span'> & {
  status?: StatusTone;
  /** Puts a small dot in the tone's colour before the text. */
  dot?: boolean;
  size?: keyof typeof sizeClasses;
};

/** Stands in every row of every list, so it is plain markup: the control kit's tag takes four times as long. */
export function StatusPill({
  status = 'neutral',
  dot = false,
  size = 'md',
  className,
  children,
  ...rest
}: StatusPillProps) {
  return (
    <span
      {...rest}
      className={cn(
        'inline-flex items-center gap-1 rounded-full border font-medium whitespace-nowrap',
        sizeClasses[size],
        statusColors[status],
        className,
      )}
    >
      {dot && <span className={cn('size-1 shrink-0 rounded-full', dotColors[status])} />}
      {children}
    </span>
  );
}
