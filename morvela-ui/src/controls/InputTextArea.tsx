import { Input } from 'antd';
import type { ComponentProps } from 'react';
import { cn } from '../theme/cn.ts';

export type InputTextAreaProps = ComponentProps<typeof Input.TextArea>;

export function InputTextArea({ className, ...rest }: InputTextAreaProps) {
  return <Input.TextArea {...rest} className={cn('rounded-lg text-sm', className)} />;
}
