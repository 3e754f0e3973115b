import { cn, gridCols, MetricCard, type MetricCardProps } from '@morvela/ui';
import type { ReactNode } from 'react';

export type MetricGridItem = Omit<MetricCardProps, 'divided'> & { onClick?: () => void };

type Props = {
  items: MetricGridItem[];
  /** On a wide window; narrower ones have fewer. */
  columns?: 1 | 2 | 3 | 4;
  isLoading?: boolean;
  /** Stands in the first cell, before the cards. */
  leading?: ReactNode;
  divided?: boolean;
  className?: string;
};

export const MetricGrid = ({
  items,
  columns = 4,
  isLoading = false,
  leading,
  divided = false,
  className,
}: Props) => (
  <div aria-busy={isLoading} className={cn('grid gap-4', gridCols[columns], className)}>
    {leading}
    {items.map(({ onClick, ...card }, index) =>
      onClick ? (
        <button
          // oxlint-disable-next-line react/no-array-index-key -- the cards of a grid keep their places
          key={index}
          type="button"
          onClick={onClick}
          className="cursor-pointer rounded-lg text-left transition-transform hover:-translate-y-px focus-visible:outline-2 focus-visible:outline-primary-600"
        >
          <MetricCard {...card} divided={divided} className={`h-full ${card.className ?? ''}`} />
        </button>
      ) : (
        // oxlint-disable-next-line react/no-array-index-key -- the cards of a grid keep their places
        <MetricCard key={index} {...card} divided={divided} />
      ),
    )}
  </div>
);
