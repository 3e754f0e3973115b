import { InputNumber as AntInputNumber, type InputNumberProps as AntInputNumberProps } from 'antd';
import type { ComponentRef, RefAttributes } from 'react';
import { cn } from '../theme/cn.ts';

export type InputNumberProps<Value extends number | string = number> = AntInputNumberProps<Value> &
  RefAttributes<ComponentRef<typeof AntInputNumber>>;

export function InputNumber<Value extends number | string = number>({
  className,
  ...rest
}: InputNumberProps<Value>) {
  return (
    <AntInputNumber<Value>
      {...rest}
      className={cn('h-input-height rounded-lg text-sm [&_input]:text-inherit', className)}
    />
  );
}
