import { Menu as AntMenu } from 'antd';
import type { ComponentProps } from 'react';
import { cn } from '../theme/cn.ts';

export type MenuProps = ComponentProps<typeof AntMenu>;

export function Menu({ className, ...rest }: MenuProps) {
  return <AntMenu {...rest} className={cn('morvela-menu border-e-0 bg-transparent', className)} />;
}
