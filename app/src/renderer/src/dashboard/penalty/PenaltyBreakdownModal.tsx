import type { PenaltyBreakdownSummary } from '@morvela/contract/dashboard';
import { Alert, Button, cn, Empty, Modal, Skeleton, Spinner } from '@morvela/ui';
import { useGetDashboardPenaltyBreakdownInfiniteQuery } from '../../firm/firmsApi.ts';
import { formatCurrency } from '../../formatters/rupees.ts';
import { LoadMoreMarker } from '../../widgets/LoadMoreMarker.tsx';
import { PenaltyRow } from './PenaltyRow.tsx';

type Props = {
  isOpen: boolean;
  onClose: () => void;
  /** Without it, tasks can be read here but not opened. */
  onTaskClick?: (taskId: string) => void;
};

export const PenaltyBreakdownModal = ({ isOpen, onClose, onTaskClick }: Props) => (
  <Modal open={isOpen} onCancel={onClose} title="Penalty at Risk" width={720} footer={null} destroyOnHidden>
    <PenaltyBreakdown onTaskClick={onTaskClick} />
  </Modal>
);

/** Asks for the breakdown as soon as it is drawn. */
const PenaltyBreakdown = ({ onTaskClick }: Pick<Props, 'onTaskClick'>) => {
  const breakdown = useGetDashboardPenaltyBreakdownInfiniteQuery();
  const { data, isFetching, isError, isFetchingNextPage, hasNextPage, fetchNextPage, refetch } = breakdown;
  const pages = data?.pages ?? [];
  const rows = pages.flatMap(page => page.rows);
  const [firstPage] = pages;

  if (isFetching && !data) return <Skeleton active title={false} paragraph={{ rows: 6 }} />;
  if (isError) {
    return (
      <Alert
        type="error"
        message="Couldn't load the penalty breakdown."
        action={
          <Button size="small" onClick={() => void refetch()}>
            Retry
          </Button>
        }
      />
    );
  }
  if (!firstPage || rows.length === 0)
    return <Empty description="No tasks are accruing a penalty right now." />;

  const loadMore = () => void fetchNextPage();
  return (
    <div className="flex flex-col gap-4">
      {firstPage.summary && <Summary summary={firstPage.summary} total={firstPage.total} />}
      <div className="max-h-[52vh] overflow-y-auto rounded-lg border">
        <ul>
          {rows.map(row => (
            <PenaltyRow key={row.taskId} row={row} onOpen={onTaskClick && (() => onTaskClick(row.taskId))} />
          ))}
        </ul>
        <LoadMoreMarker
          hasMore={hasNextPage}
          isLoading={isFetchingNextPage}
          hasFailed={false}
          onLoadMore={loadMore}
        />
        <div className="flex items-center justify-center gap-2 border-t py-2 text-xs text-neutral-500">
          <ListEnd
            isLoadingMore={isFetchingNextPage}
            total={firstPage.total}
            onLoadMore={hasNextPage ? loadMore : undefined}
          />
        </div>
      </div>
      {firstPage.isTruncated && (
        <p className="m-0 text-xs text-neutral-500">
          Showing the soonest-due tasks only; some others may not be included.
        </p>
      )}
    </div>
  );
};

type ListEndProps = { isLoadingMore: boolean; total: number; onLoadMore?: () => void };

const ListEnd = ({ isLoadingMore, total, onLoadMore }: ListEndProps) => {
  if (isLoadingMore) {
    return (
      <>
        <Spinner size="small" /> Loading more tasks…
      </>
    );
  }
  if (!onLoadMore) return <>All {total} tasks shown</>;
  return (
    <Button variant="link" size="small" onClick={onLoadMore}>
      Load more
    </Button>
  );
};

const Summary = ({ summary, total }: { summary: PenaltyBreakdownSummary; total: number }) => {
  const { accrued, projected, horizonDays, clientsAtRisk, unquantifiedTasks = 0 } = summary;
  return (
    <dl className="m-0 grid grid-cols-2 gap-3 sm:grid-cols-4">
      <Stat label="Accrued so far" value={formatCurrency(accrued)} tone="text-danger-500" />
      <Stat
        label={`If they slip (${horizonDays} days)`}
        value={formatCurrency(projected)}
        tone="text-yellow-700"
      />
      <Stat label="Clients" value={clientsAtRisk} />
      {unquantifiedTasks > 0 ? (
        <Stat label="Interest-based (not in total)" value={unquantifiedTasks} tone="text-yellow-700" />
      ) : (
        <Stat label="Tasks" value={total} />
      )}
    </dl>
  );
};

type StatProps = { label: string; value: string | number; tone?: string };

const Stat = ({ label, value, tone = 'text-neutral-900' }: StatProps) => (
  <div className="flex flex-col rounded-lg border bg-neutral-50 px-3 py-2">
    <dt className="text-xs text-neutral-600">{label}</dt>
    <dd className={cn('m-0 text-md font-bold', tone)}>{value}</dd>
  </div>
);
