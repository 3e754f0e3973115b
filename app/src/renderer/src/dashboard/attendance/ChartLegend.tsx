import { Button } from '@morvela/ui';
import { Info } from 'lucide-react';
import { ClickPopover } from '../../widgets/ClickPopover.tsx';
import { SERIES, type SeriesKey } from './attendanceTrend.ts';

type Props = { hidden: ReadonlySet<SeriesKey>; onToggle: (key: SeriesKey) => void };

/** Says which line is which, and hides or shows it. */
export const ChartLegend = ({ hidden, onToggle }: Props) => (
  <ClickPopover
    placement="bottomRight"
    title="Chart Legend"
    content={
      <ul className="flex min-w-36 flex-col">
        {SERIES.map(({ key, label, color }) => (
          <li key={key}>
            <button
              type="button"
              aria-pressed={!hidden.has(key)}
              onClick={() => onToggle(key)}
              className={`flex w-full cursor-pointer items-center gap-2 rounded px-1 py-1 text-left text-[13px] hover:bg-neutral-50 ${hidden.has(key) ? 'text-neutral-400' : 'text-neutral-700'}`}
            >
              <span
                className="size-2 rounded-full bg-neutral-300"
                style={hidden.has(key) ? undefined : { background: color }}
              />
              {label}
            </button>
          </li>
        ))}
      </ul>
    }
  >
    <Button size="small" aria-label="Chart legend" className="size-7 p-0" icon={<Info size={14} />} />
  </ClickPopover>
);
