import { DatePicker } from 'antd';
import { useState, type ComponentProps } from 'react';
import { cn } from '../theme/cn.ts';

export type RangePickerProps = ComponentProps<typeof DatePicker.RangePicker>;

export function RangePicker({ className, onCalendarChange, ...rest }: RangePickerProps) {
  const [isHalfChosen, setIsHalfChosen] = useState(false);
  return (
    <DatePicker.RangePicker
      // The Tab key cannot leave an end that must not stay empty, so only half a range asks for its other end.
      allowEmpty={!isHalfChosen}
      {...rest}
      onCalendarChange={(dates, ...more) => {
        setIsHalfChosen(Boolean(dates?.[0]) !== Boolean(dates?.[1]));
        onCalendarChange?.(dates, ...more);
      }}
      className={cn('h-input-height text-sm [&_input]:text-[length:inherit]', className)}
    />
  );
}
