import { Button } from '@morvela/ui';
import { DayPicker } from '../../widgets/DayPicker.tsx';

export type DayRange = { from: string; to: string };

type Props = {
  range: DayRange;
  /** What "Reset" goes back to. */
  usual: DayRange;
  onChange: (range: DayRange) => void;
  /** Stands at the far end. */
  count?: string;
};

/** Chooses the days that a list is about. Both ends belong to them. */
export const DayRangeBar = ({ range, usual, onChange, count }: Props) => {
  const { from, to } = range;
  return (
    <div className="flex flex-wrap items-center gap-2 text-[13px] text-neutral-600">
      <span className="flex items-center gap-2">
        <label htmlFor="range-from">From</label>
        <span className="w-36">
          <DayPicker
            id="range-from"
            value={from}
            lastDay={to}
            onChange={day => onChange({ from: day, to })}
            isNeeded
          />
        </span>
      </span>
      <span className="flex items-center gap-2">
        <label htmlFor="range-to">to</label>
        <span className="w-36">
          <DayPicker
            id="range-to"
            value={to}
            firstDay={from}
            onChange={day => onChange({ from, to: day })}
            isNeeded
          />
        </span>
      </span>
      {(from !== usual.from || to !== usual.to) && (
        <Button variant="text" onClick={() => onChange(usual)}>
          Reset
        </Button>
      )}
      <span className="ml-auto" aria-live="polite">
        {count}
      </span>
    </div>
  );
};
