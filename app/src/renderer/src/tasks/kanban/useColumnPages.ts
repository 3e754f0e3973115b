import { useCallback, useState } from 'react';
import type { KanbanTasksResult } from '../kanbanResult.ts';
import { type TaskListParams, useLoadMoreKanbanColumnMutation } from '../tasksApi.ts';

const FIRST_WAIT_MS = 5000;
const LONGEST_WAIT_MS = 60_000;

/** Loads further pages of the board's columns, one at a time. */
export const useColumnPages = (board: KanbanTasksResult | undefined, query: TaskListParams | undefined) => {
  const [loadMore] = useLoadMoreKanbanColumnMutation();
  const [loadingColumn, setLoadingColumn] = useState<string>();
  const [waitsMs, setWaitsMs] = useState<Partial<Record<string, number>>>({});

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
      setWaitsMs(({ [status]: lastWait = 0, ...others }) =>
        answer.error
          ? { ...others, [status]: Math.min(lastWait * 2 || FIRST_WAIT_MS, LONGEST_WAIT_MS) }
          : others,
      );
      setLoadingColumn(undefined);
    },
    [board, loadingColumn, loadMore, query],
  );
  return { loadingColumn, waitsMs, handleLoadMoreColumn };
};
