import { DatePicker as AntDatePicker, type DatePickerProps as AntDatePickerProps } from 'antd';
import type { Dayjs } from 'dayjs';
import { cn } from '../theme/cn.ts';

export type DatePickerProps = AntDatePickerProps<Dayjs, false>;

export function DatePicker({ className, ...rest }: DatePickerProps) {
  return (
    <AntDatePicker
      {...rest}
      className={cn('h-input-height text-sm [&_input]:text-[length:inherit]', className)}
    />
  );
}
