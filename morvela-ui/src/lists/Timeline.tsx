import { useState, type ReactNode } from 'react';
import { isGiven } from '../indicators/isGiven.ts';
import { cn } from '../theme/cn.ts';
import { dotBg } from '../theme/tones.ts';
import { LongList } from './LongList.tsx';

export type TimelineItem = {
  content: ReactNode;
  time?: ReactNode;
  icon?: ReactNode;
  variant?: keyof typeof dotBg;
};

export type TimelineProps = {
  items: TimelineItem[];
  variant?: 'default' | 'compact';
  /** Entries shown at first and added by each press; without it, or with 0, all show. */
  pageSize?: number;
  showMoreLabel?: (hiddenCount: number) => ReactNode;
  className?: string;
};

// Pixels.
const USUAL_ENTRY_HEIGHT = 56;

const showMore = (hiddenCount: number) => `Show ${hiddenCount} more`;

export function Timeline({
  items,
  variant = 'default',
  pageSize = 0,
  showMoreLabel = showMore,
  className,
}: TimelineProps) {
  const [revealed, setRevealed] = useState(pageSize);
  const shown = pageSize ? items.slice(0, revealed) : items;
  const hiddenCount = items.length - shown.length;
  return (
    <div className={className}>
      <LongList usualItemHeight={USUAL_ENTRY_HEIGHT}>
        {shown.map((item, index) => (
          <Entry
            // oxlint-disable-next-line react/no-array-index-key -- entries have no identity and keep nothing
            key={index}
            {...item}
            isCompact={variant === 'compact'}
            isLast={index === shown.length - 1}
          />
        ))}
      </LongList>
      {hiddenCount > 0 && (
        <button
          type="button"
          onClick={() => setRevealed(revealed + pageSize)}
          className="mt-2 cursor-pointer rounded text-sm font-medium text-primary-600 hover:underline focus-visible:outline-2 focus-visible:outline-primary-600"
        >
          {showMoreLabel(hiddenCount)}
        </button>
      )}
    </div>
  );
}

type EntryProps = TimelineItem & { isCompact: boolean; isLast: boolean };

function Entry({ content, time, icon, variant = 'neutral', isCompact, isLast }: EntryProps) {
  return (
    <div
      className={cn(
        'relative flex gap-3',
        isCompact ? 'pb-3' : 'py-2.5',
        !isCompact && !isLast && 'border-b',
      )}
    >
      {isCompact && !isLast && (
        <span className="absolute top-6 bottom-0 left-3 w-px -translate-x-1/2 bg-neutral-100" />
      )}
      <span
        className={cn(
          'flex shrink-0 items-center justify-center rounded-full',
          isCompact ? 'size-6 [&>svg]:size-3' : 'size-7 [&>svg]:size-3.5',
          dotBg[variant],
        )}
        aria-hidden
      >
        {icon ?? (
          <span className={cn('rounded-full bg-current opacity-40', isCompact ? 'size-1.5' : 'size-2')} />
        )}
      </span>
      <div className="min-w-0 flex-1 pt-0.5">
        <div className="text-[13px] wrap-anywhere text-neutral-700">{content}</div>
        {isGiven(time) && <div className="mt-0.5 text-xs text-neutral-400">{time}</div>}
      </div>
    </div>
  );
}
