import { Tag as AntTag } from 'antd';
import type { ComponentProps } from 'react';
import { cn } from '../theme/cn.ts';

export type TagProps = ComponentProps<typeof AntTag>;

export function Tag({ className, ...rest }: TagProps) {
  return <AntTag {...rest} className={cn('m-0 rounded-md border border-border-default', className)} />;
}
