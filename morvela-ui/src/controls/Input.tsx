import { Input as AntInput } from 'antd';
import type { ComponentProps } from 'react';
import { cn } from '../theme/cn.ts';

export type InputProps = ComponentProps<typeof AntInput>;

export function Input({ className, ...rest }: InputProps) {
  return <AntInput {...rest} className={cn('h-input-height rounded-lg text-sm', className)} />;
}
