import { useCallback, useRef, useState } from 'react';
import type { KanbanTasksResult } from '../kanbanResult.ts';
import { type TaskListParams, useLoadMoreKanbanColumnMutation } from '../tasksApi.ts';

/** Loads further pages of the board's columns, one at a time. */
export const useColumnPages = (board: KanbanTasksResult | undefined, query: TaskListParams | undefined) => {
  const [loadMore] = useLoadMoreKanbanColumnMutation();
  const [loadingColumn, setLoadingColumn] = useState<string>();
  // Several columns may ask in the same moment, before the state tells any of them that another one loads.
  const isLoading = useRef(false);
  const [failedColumns, setFailedColumns] = useState<ReadonlySet<string>>(new Set());

  const handleLoadMoreColumn = useCallback(
    async (status: string) => {
      const column = board?.columns[status];
      if (!query || !column?.hasMore || isLoading.current) return;
      isLoading.current = true;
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
      isLoading.current = false;
      setLoadingColumn(undefined);
    },
    [board, loadMore, query],
  );
  return { loadingColumn, failedColumns, handleLoadMoreColumn };
};
