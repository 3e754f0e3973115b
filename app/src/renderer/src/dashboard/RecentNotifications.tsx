import type { DashboardNotification } from '@morvela/contract/dashboard';
import { Spinner } from '@morvela/ui';
import { ArrowUpRight, Bell } from 'lucide-react';
import { widgetsTexts } from '../locales/enWidgets.ts';
import { LoadMoreMarker } from '../widgets/LoadMoreMarker.tsx';
import { CardHeader, CardHeaderBadge } from './CardHeader.tsx';
import { ListCard } from './ListCard.tsx';

type Props = {
  items: DashboardNotification[];
  total: number;
  isLoading: boolean;
  hasMore: boolean;
  isLoadingMore: boolean;
  hasFailed: boolean;
  onLoadMore: () => void;
  onItemClick: (item: DashboardNotification) => void;
};

export const RecentNotifications = ({
  items,
  total,
  isLoading,
  hasMore,
  isLoadingMore,
  hasFailed,
  onLoadMore,
  onItemClick,
}: Props) => {
  const { t } = widgetsTexts;
  const count = total || items.length;
  return (
    <ListCard
      header={
        <CardHeader
          icon={<Bell />}
          title={t('recentNotifications.title', 'Recent Notifications')}
          badge={count > 0 && <CardHeaderBadge tone="primary">{count}</CardHeaderBadge>}
        />
      }
      isLoading={isLoading}
      loadingText={t('recentNotifications.loading', 'Loading notifications...')}
      isEmpty={items.length === 0}
    >
      {items.map(item => (
        <button
          key={item.id}
          type="button"
          onClick={() => onItemClick(item)}
          className="flex w-full cursor-pointer items-start gap-2 border-b px-[18px] py-2.5 text-left last:border-b-0 hover:bg-neutral-50 focus-visible:outline-2 focus-visible:-outline-offset-2 focus-visible:outline-primary-600"
        >
          <span className="min-w-0 flex-1">
            <span className="line-clamp-2 text-[13px] font-semibold text-neutral-900">{item.title}</span>
            {item.preview && (
              <span className="mt-0.5 line-clamp-2 text-xs text-neutral-500">{item.preview}</span>
            )}
          </span>
          <ArrowUpRight size={14} className="mt-0.5 shrink-0 text-neutral-400" aria-hidden />
        </button>
      ))}
      <LoadMoreMarker
        hasMore={hasMore}
        isLoading={isLoadingMore}
        hasFailed={hasFailed}
        onLoadMore={onLoadMore}
      />
      {isLoadingMore && (
        <div className="flex justify-center py-2">
          <Spinner size="small" />
        </div>
      )}
    </ListCard>
  );
};
