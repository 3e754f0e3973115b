import { useCallback, useState } from 'react';
import type { KanbanTasksResult } from '../kanbanResult.ts';
import { type TaskListParams, useLoadMoreKanbanColumnMutation } from '../tasksApi.ts';

/** Loads further pages of the board's columns, one at a time. */
export const useColumnPages = (board: KanbanTasksResult | undefined, query: TaskListParams | undefined) => {
  const [loadMore] = useLoadMoreKanbanColumnMutation();
  const [loadingColumn, setLoadingColumn] = useState<string>();
  const [failedColumns, setFailedColumns] = useState<ReadonlySet<string>>(new Set());

  const handleLoadMoreColumn = useCallback(
    async (status: string) => {
      const column = board?.columns[status];
      if (!query || !column?.hasMore || loadingColumn) return;
      setLoadingColumn(status);
      const answer = await loadMore({
        query,
        status,
        page: column.page + 1,
        limit: board?.perColumnLimit,
      });
      if (answer.error) console.error('Failed to load more tasks for column', status);
      setFailedColumns(failed => {
        const others = [...failed].filter(other => other !== status);
        return new Set(answer.error ? [...others, status] : others);
      });
      setLoadingColumn(undefined);
    },
    [board, loadingColumn, loadMore, query],
  );
  return { loadingColumn, failedColumns, handleLoadMoreColumn };
};
