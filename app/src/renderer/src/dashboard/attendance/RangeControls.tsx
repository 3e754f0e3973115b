import { Select } from '@morvela/ui';
import { lateScreen } from '../../loading/screen.tsx';
import type { DayRange, RangePreset } from './attendanceTrend.ts';

/** Its calendar is as big as the rest of the dashboard, and few people pick dates here. */
const CustomRange = lateScreen(() => import('./CustomRange.tsx').then(file => file.CustomRange));

export type RangeChoice = RangePreset | 'custom';

const RANGE_OPTIONS: { value: RangeChoice; label: string }[] = [
  { value: 'week', label: 'This week' },
  { value: 'month', label: 'This month' },
  { value: 'quarter', label: 'This quarter' },
  { value: 'custom', label: 'Custom range' },
];

type Props = {
  choice: RangeChoice;
  customRange: DayRange;
  onChoose: (choice: RangeChoice) => void;
  onCustomRange: (range: DayRange) => void;
};

export const RangeControls = ({ choice, customRange, onChoose, onCustomRange }: Props) => (
  <>
    {choice === 'custom' && (
      <CustomRange range={customRange} onChange={onCustomRange} meanwhile={<div className="h-7 w-60" />} />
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
