import { Input } from 'antd';
import type { ComponentProps } from 'react';
import { cn } from '../theme/cn.ts';

export type InputPasswordProps = ComponentProps<typeof Input.Password>;

export function InputPassword({ className, ...rest }: InputPasswordProps) {
  return <Input.Password {...rest} className={cn('h-input-height rounded-lg text-sm', className)} />;
}
