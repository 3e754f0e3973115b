import { useState, type ReactNode } from 'react';
import { cn } from '../theme/cn.ts';
import { dotBg } from '../theme/tones.ts';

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
  const isCompact = variant === 'compact';
  return (
    <div className={className}>
      <ol>
        {shown.map(({ content, time, icon, variant: tone = 'neutral' }, index) => (
          <li
            // oxlint-disable-next-line react/no-array-index-key -- entries have no identity and keep nothing
            key={index}
            className={cn(
              // Long histories: the browser lays out and paints only the entries in view.
              'relative flex gap-3 [contain-intrinsic-height:auto_56px] [content-visibility:auto]',
              isCompact ? 'pb-3 last:pb-0' : 'border-b py-2.5 last:border-b-0',
            )}
          >
            {isCompact && index < shown.length - 1 && (
              <span className="absolute top-6 bottom-0 left-3 w-px -translate-x-1/2 bg-neutral-100" />
            )}
            <span
              className={cn(
                'flex shrink-0 items-center justify-center rounded-full',
                isCompact ? 'size-6 [&>svg]:size-3' : 'size-7 [&>svg]:size-3.5',
                dotBg[tone],
              )}
              aria-hidden
            >
              {icon ?? (
                <span
                  className={cn('rounded-full bg-current opacity-40', isCompact ? 'size-1.5' : 'size-2')}
                />
              )}
            </span>
            <div className="min-w-0 flex-1 pt-0.5">
              <div className="text-[13px] wrap-anywhere text-neutral-700">{content}</div>
              {time != null && <div className="mt-0.5 text-xs text-neutral-400">{time}</div>}
            </div>
          </li>
        ))}
      </ol>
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
