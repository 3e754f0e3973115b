import { DatePicker } from 'antd';
import type { ComponentProps } from 'react';
import { cn } from '../theme/cn.ts';

export type RangePickerProps = ComponentProps<typeof DatePicker.RangePicker>;

export function RangePicker({ className, ...rest }: RangePickerProps) {
  return (
    <DatePicker.RangePicker
      {...rest}
      className={cn('h-input-height text-sm [&_input]:text-[length:inherit]', className)}
    />
  );
}
