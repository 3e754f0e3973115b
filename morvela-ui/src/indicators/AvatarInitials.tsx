import type { ComponentProps } from 'react';
import { cn } from '../theme/cn.ts';

export type AvatarInitialsProps = Omit<ComponentProps<'span'>, 'children'> & {
  initials: string;
  /** Accepted and not drawn: every badge has the same ground. */
  gradient?: string;
  /** Pixels. */
  size?: number;
  /** Any shape but "circle" is a square with rounded corners. */
  shape?: string;
};

export function AvatarInitials({
  initials,
  gradient: _notDrawn,
  size = 26,
  shape = 'circle',
  className,
  style,
  ...rest
}: AvatarInitialsProps) {
  return (
    <span
      {...rest}
      className={cn(
        'inline-flex shrink-0 items-center justify-center bg-primary-50 leading-none font-bold text-primary-600 select-none',
        shape === 'circle' ? 'rounded-full' : 'rounded-lg',
        className,
      )}
      style={{ width: size, height: size, fontSize: Math.max(8, Math.round(size * 0.4)), ...style }}
    >
      {initials}
    </span>
  );
}
