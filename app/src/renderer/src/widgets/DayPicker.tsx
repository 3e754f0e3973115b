import { DatePicker, type DatePickerProps } from '@morvela/ui';
import dayjs from 'dayjs';
import { type FocusEvent, useId, useState } from 'react';
import { readDay, toISODate } from '../formatters/dates.ts';
import { widgetsTexts } from '../locales/enWidgets.ts';

const DISPLAY_FORMAT = 'DD-MM-YYYY';
/** People type days in all of these. */
const FORMATS = [DISPLAY_FORMAT, 'D-M-YYYY', 'D/M/YYYY', 'D.M.YYYY', 'D-M-YY', 'D/M/YY', 'D.M.YY'];

type Props = Pick<DatePickerProps, 'status' | 'ref'> & {
  /** A day key, or an empty text. */
  value: string;
  onChange: (day: string) => void;
  onBlur?: () => void;
  /** Day keys: the first and the last day that can be chosen. */
  firstDay?: string;
  lastDay?: string;
  placeholder?: string;
  className?: string;
  disabled?: boolean;
  id?: string;
};

/** Picks a day, or takes it as it is typed: 5/9/2027, 5-9-27. What it can't take, it says. */
export const DayPicker = ({
  value,
  onChange,
  onBlur,
  firstDay = '',
  lastDay = '9999-12-31',
  placeholder = DISPLAY_FORMAT.toLowerCase(),
  className = '',
  ...props
}: Props) => {
  const { t } = widgetsTexts;
  const refusalId = useId();
  const [refusal, setRefusal] = useState('');
  const choose = (day: string) => {
    setRefusal('');
    if (day !== value) onChange(day);
  };

  /** The picker itself would put the earlier day back without a word. */
  const takeTyped = ({ target }: FocusEvent<HTMLElement>) => {
    const typed = target instanceof HTMLInputElement ? target.value.trim() : '';
    const day = readDay(typed);
    if (!typed) setRefusal('');
    else if (!day) setRefusal(t('dayPicker.unknown', { typed }));
    else if (day < firstDay) setRefusal(t('dayPicker.tooEarly', { typed }));
    else if (day > lastDay) setRefusal(t('dayPicker.tooLate', { typed }));
    else choose(day);
    onBlur?.();
  };
  return (
    <>
      <DatePicker
        {...props}
        className={`w-full [&_input]:text-sm ${className}`}
        format={FORMATS}
        placeholder={placeholder}
        value={value ? dayjs(value) : null}
        disabledDate={day => toISODate(day) < firstDay || toISODate(day) > lastDay}
        // It takes the typed day, and does not send the form around the field.
        onKeyDown={event => event.key === 'Enter' && event.preventDefault()}
        onChange={day => choose(day ? toISODate(day) : '')}
        onBlur={takeTyped}
        aria-describedby={refusal ? refusalId : undefined}
      />
      {refusal && (
        <span id={refusalId} role="alert" className="pt-1 text-xs text-danger-500">
          {refusal}
        </span>
      )}
    </>
  );
};
