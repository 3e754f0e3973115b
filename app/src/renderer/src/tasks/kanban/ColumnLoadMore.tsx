import { Spinner } from '@morvela/ui';
import { useEffect, useRef } from 'react';

type Props = {
  hasMore: boolean;
  isLoading: boolean;
  /** How long to hold back after a page that did not come. */
  waitMs?: number;
  onLoadMore?: () => void;
};

const LOAD_AHEAD = '100px';

/** The end of a column: asks for its next page whenever it comes near the view. */
export const ColumnLoadMore = ({ hasMore, isLoading, waitMs = 0, onLoadMore }: Props) => {
  const marker = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!hasMore || isLoading || !onLoadMore) return undefined;
    const observer = new IntersectionObserver(
      entries => entries.some(entry => entry.isIntersecting) && onLoadMore(),
      { rootMargin: LOAD_AHEAD, scrollMargin: LOAD_AHEAD, threshold: 0.1 },
    );
    const wait = setTimeout(() => marker.current && observer.observe(marker.current), waitMs);
    return () => {
      clearTimeout(wait);
      observer.disconnect();
    };
  }, [hasMore, isLoading, waitMs, onLoadMore]);
  return (
    <div className="w-full">
      <div ref={marker} className="h-px" />
      {isLoading && (
        <div className="flex justify-center py-2">
          <Spinner size="small" />
        </div>
      )}
    </div>
  );
};
