import type { ComponentProps } from 'react';
import { Tag } from '../controls/Tag.tsx';
import { cn } from '../theme/cn.ts';
import { dotColors, sizeClasses, statusColors, type StatusTone } from '../theme/tones.ts';

export type StatusPillProps = ComponentProps<'span'> & {
  status?: StatusTone;
  /** Puts a small dot in the tone's colour before the text. */
  dot?: boolean;
  size?: keyof typeof sizeClasses;
};

export function StatusPill({
  status = 'neutral',
  dot = false,
  size = 'md',
  className,
  children,
  ...rest
}: StatusPillProps) {
  return (
    <Tag
      {...rest}
      className={cn(
        'inline-flex items-center gap-1 rounded-full font-medium',
        sizeClasses[size],
        statusColors[status],
        className,
      )}
    >
      {dot && <span className={cn('size-1 shrink-0 rounded-full', dotColors[status])} />}
      {children}
    </Tag>
  );
}
