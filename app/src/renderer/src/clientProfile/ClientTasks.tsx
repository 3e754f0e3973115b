import { Empty, ErrorState } from '@morvela/ui';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { clientsTexts } from '../locales/enClients.ts';
import { OPENS_TASKS, usePermissions } from '../permissions/usePermissions.ts';
import { UserTaskList } from '../tasks/list/UserTaskList.tsx';
import { taskPath } from '../tasks/taskPath.ts';
import { useGetTasksQuery } from '../tasks/tasksApi.ts';
import { TablePagination } from '../widgets/TablePagination.tsx';
import { LoadingLine } from '../widgets/LoadingLine.tsx';

const PAGE_SIZES = [6, 12, 24];

/** A client's tasks, page by page. They are asked for with the client, so that their number shows on the tab. */
export const useClientTasks = (clientId: string) => {
  const [{ page, limit }, setAsked] = useState({ page: 1, limit: 6 });
  const mayOpen = usePermissions().hasAny(OPENS_TASKS);
  const { data, currentData, isFetching, isError, refetch } = useGetTasksQuery(
    { clientId, page, limit },
    { skip: !mayOpen },
  );
  return {
    tasks: currentData?.data,
    total: data?.meta.total ?? 0,
    page,
    limit,
    isFetching,
    hasFailed: isError,
    reload: () => void refetch(),
    open: (next: number, size: number) => setAsked({ page: next, limit: size }),
  };
};

type Props = ReturnType<typeof useClientTasks>;

export const ClientTasks = ({ tasks, total, page, limit, isFetching, hasFailed, reload, open }: Props) => {
  const { t } = clientsTexts;
  const navigate = useNavigate();
  if (hasFailed && !tasks && !isFetching) {
    return (
      <ErrorState title={t('profile.tasks.failed')} retryLabel={t('profile.tryAgain')} onRetry={reload} />
    );
  }
  if (total === 0 && tasks) return <Empty description={t('profile.tasks.empty')} />;
  return (
    <div className="shrink-0 overflow-hidden rounded-lg border bg-surface-card">
      {tasks ? (
        <UserTaskList
          tasks={tasks}
          secondaryColumn="assignee"
          onTaskClick={id => void navigate(taskPath(id))}
        />
      ) : (
        <LoadingLine>{t('profile.tasks.loading')}</LoadingLine>
      )}
      {total > 0 && (
        <TablePagination
          total={total}
          page={page}
          pageSize={limit}
          pageSizeOptions={PAGE_SIZES}
          loading={isFetching}
          onChange={open}
        />
      )}
    </div>
  );
};
