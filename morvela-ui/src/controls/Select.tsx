import { Select as AntSelect, type RefSelectProps, type SelectProps as AntSelectProps } from 'antd';
import type { RefAttributes } from 'react';
import { cn } from '../theme/cn.ts';

type SelectOption = NonNullable<AntSelectProps['options']>[number];

export type SelectProps<Value = unknown, Option extends SelectOption = SelectOption> = AntSelectProps<
  Value,
  Option
> &
  RefAttributes<RefSelectProps>;

export function Select<Value, Option extends SelectOption = SelectOption>({
  className,
  ...rest
}: SelectProps<Value, Option>) {
  // The control kit reckons its height with this line height.
  return <AntSelect<Value, Option> {...rest} className={cn('min-h-8 text-sm leading-5.5', className)} />;
}
