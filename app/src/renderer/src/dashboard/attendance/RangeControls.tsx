import { RangePicker, Select } from '@morvela/ui';
import dayjs from 'dayjs';
import { toDayKey, todayKey } from '../../hrms/dayKeys.ts';
import type { DayRange, RangePreset } from './attendanceTrend.ts';

export type RangeChoice = RangePreset | 'custom';

const RANGE_OPTIONS: { value: RangeChoice; label: string }[] = [
  { value: 'week', label: 'This week' },
  { value: 'month', label: 'This month' },
  { value: 'quarter', label: 'This quarter' },
  { value: 'custom', label: 'Custom range' },
];

const toPicked = (day: string) => (day ? dayjs(day) : null);

type Props = {
  choice: RangeChoice;
  customRange: DayRange;
  onChoose: (choice: RangeChoice) => void;
  onCustomRange: (range: DayRange) => void;
};

export const RangeControls = ({ choice, customRange, onChoose, onCustomRange }: Props) => (
  <>
    {choice === 'custom' && (
      <RangePicker
        aria-label="Dates"
        className="h-7 w-60 [&_input]:text-xs"
        format="DD-MM-YYYY"
        value={[toPicked(customRange.from), toPicked(customRange.to)]}
        disabledDate={day => toDayKey(day) > todayKey()}
        onChange={picked => onCustomRange({ from: toDayKey(picked?.[0]), to: toDayKey(picked?.[1]) })}
      />
    )}
    <Select
      aria-label="Range"
      className="h-7 min-h-7 w-32 text-xs"
      value={choice}
      options={RANGE_OPTIONS}
      onChange={onChoose}
    />
  </>
);
