import { Avatar as AntAvatar } from 'antd';
import type { ComponentProps } from 'react';
import { cn } from '../theme/cn.ts';

const AVATAR_PIXELS = { xs: 22, sm: 24, md: 32, lg: 40 } as const;

export type AvatarProps = Omit<ComponentProps<typeof AntAvatar>, 'size'> & {
  /** A step or a number of pixels. */
  size?: keyof typeof AVATAR_PIXELS | number;
};

export function Avatar({ size = 'md', className, ...rest }: AvatarProps) {
  const pixels = typeof size === 'number' ? size : AVATAR_PIXELS[size];
  return (
    <AntAvatar
      // Initials shrink until they leave this much free on either side.
      gap={pixels / 5}
      {...rest}
      size={pixels}
      // The border keeps overlapping avatars apart.
      className={cn('border-2 border-surface-card', className)}
    />
  );
}
