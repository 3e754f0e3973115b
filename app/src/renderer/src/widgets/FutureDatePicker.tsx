import { DatePicker, type DatePickerProps } from '@morvela/ui';
import dayjs from 'dayjs';
import { todayDate, toISODate } from '../formatters/dates.ts';

const DISPLAY_FORMAT = 'DD-MM-YYYY';

type Props = Pick<DatePickerProps, 'onBlur' | 'status' | 'ref'> & {
  /** A day key, or an empty text. */
  value: string;
  onChange: (day: string) => void;
  placeholder?: string;
  className?: string;
  disabled?: boolean;
  id?: string;
};

/** Picks a day that is not over yet. */
export const FutureDatePicker = ({
  value,
  onChange,
  placeholder = DISPLAY_FORMAT.toLowerCase(),
  className = '',
  ...props
}: Props) => {
  const firstDay = todayDate();
  return (
    <DatePicker
      {...props}
      className={`w-full [&_input]:text-sm ${className}`}
      format={DISPLAY_FORMAT}
      placeholder={placeholder}
      value={value ? dayjs(value) : null}
      disabledDate={day => toISODate(day) < firstDay}
      // It takes the typed day, and does not send the form around the field.
      onKeyDown={event => event.key === 'Enter' && event.preventDefault()}
      onChange={day => onChange(day ? toISODate(day) : '')}
    />
  );
};
