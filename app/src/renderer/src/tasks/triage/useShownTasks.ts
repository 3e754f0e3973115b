import { useMemo, useState } from 'react';
import { useAppSelector } from '../../store/storeHooks.ts';
import { activeFirmRole, FIRM_WIDE_ROLE_CODES } from '../../permissions/taskAssigner.ts';
import { useAssigneeResolver } from '../../users/useAssigneeResolver.ts';
import { taskQuery, type TaskQueryInput } from '../filters/taskQuery.ts';
import { shownTasks } from './shownTasks.ts';
import { useGetKanbanTasksQuery, useGetTasksQuery } from '../tasksApi.ts';

const PINNED = { limit: 50 };
export const REVIEWS = { awaitingMyReview: true, ...PINNED };

/** Reviews and requests that wait for the person. They stand above the first page of their own work. */
const usePinnedTasks = (isWanted: boolean) => {
  const mayResolveRequests = useAppSelector(
    ({ auth: { user } }) =>
      user?.isSuperAdmin || FIRM_WIDE_ROLE_CODES.includes(activeFirmRole(user)?.roleCode ?? ''),
  );
  const reviews = useGetTasksQuery(REVIEWS, { skip: !isWanted });
  const requests = useGetTasksQuery(
    { reassignmentPending: true, excludeClosed: true, ...PINNED },
    { skip: !isWanted || !mayResolveRequests },
  );
  const [reviewRows, requestRows] = [reviews.currentData?.data, requests.currentData?.data];
  return {
    isLoading: [reviews, requests].some(({ isFetching, currentData }) => isFetching && !currentData),
    pinned: useMemo(() => [...(reviewRows ?? []), ...(requestRows ?? [])], [reviewRows, requestRows]),
  };
};

/** The same object as long as it says the same. */
const useSame = <Value>(value: Value): Value => {
  const [held, setHeld] = useState(value);
  if (JSON.stringify(held) === JSON.stringify(value)) return held;
  setHeld(value);
  return value;
};

/** What the active view shows. Until the next answer is complete, the last one stays as it was. */
export const useShownTasks = (asked: Omit<TaskQueryInput, 'userId'>) => {
  const { filters, search, view, tab, page, pageSize } = asked;
  const userId = useAppSelector(state => state.auth.user?.id);
  const resolveAssignee = useAssigneeResolver();
  const query = useSame(taskQuery({ filters, search, view, tab, page, pageSize, userId }));
  const isList = view === 'list';
  const isUnknown = tab === 'my-work' && !userId;
  const list = useGetTasksQuery(query, { skip: !isList || isUnknown });
  const board = useGetKanbanTasksQuery(query, { skip: isList || isUnknown });
  const { pinned, isLoading: isPinLoading } = usePinnedTasks(tab === 'my-work' && isList && page === 1);
  const [listed, boarded] = [list.currentData, board.currentData];

  const latest = useMemo(() => {
    const tasks = isList ? listed?.data : boarded?.tasks;
    if (!tasks || isPinLoading) return undefined;
    return {
      tasks: shownTasks({ tasks, pinned, tab, userId, resolveAssignee }),
      paging: listed?.meta,
      board: boarded,
      isList,
      tab,
      query,
      groupBy: filters.groupBy,
    };
  }, [listed, boarded, isList, isPinLoading, pinned, tab, userId, resolveAssignee, query, filters.groupBy]);

  const [shown, setShown] = useState(latest);
  if (latest && latest !== shown) setShown(latest);

  const active = isList ? list : board;
  return {
    /** Absent until the first answer of this kind of view. */
    shown: shown?.isList === isList ? shown : undefined,
    /** Something else was asked for than what shows. */
    isOutdated: !latest,
    isFailed: active.isError && !active.isFetching,
    retry: active.refetch,
  };
};

export type ShownTasks = NonNullable<ReturnType<typeof useShownTasks>['shown']>;
