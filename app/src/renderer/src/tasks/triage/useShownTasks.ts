import { managesFirm } from '@morvela/contract/permissions';
import { useMemo, useState } from 'react';
import { useAppSelector } from '../../store/storeHooks.ts';
import { useTaskAssigner } from '../../permissions/taskAssigner.ts';
import { useAssigneeResolver } from '../../users/useAssigneeResolver.ts';
import { taskQuery, type TaskQueryInput } from '../filters/taskQuery.ts';
import { firstDays } from '../calendar/calendarDays.ts';
import {
  type TaskListParams,
  useGetCalendarTasksQuery,
  useGetKanbanTasksQuery,
  useGetTasksQuery,
} from '../tasksApi.ts';
import { shownTasks } from './shownTasks.ts';

const PINNED = { limit: 50 };
export const REVIEWS = { awaitingMyReview: true, ...PINNED };

/** Reviews and requests that wait for the person. They stand above the first page of their own work. */
const usePinnedTasks = (isWanted: boolean) => {
  const mayResolveRequests = managesFirm(useTaskAssigner());
  const reviews = useGetTasksQuery(REVIEWS, { skip: !isWanted });
  const requests = useGetTasksQuery(
    { reassignmentPending: true, excludeClosed: true, ...PINNED },
    { skip: !isWanted || !mayResolveRequests },
  );
  const [reviewRows, requestRows] = [reviews.currentData?.data, requests.currentData?.data];
  return {
    isLoading: [reviews, requests].some(({ isFetching, currentData }) => isFetching && !currentData),
    failed: [reviews, requests].filter(({ error }) => error),
    pinned: useMemo(() => [...(reviewRows ?? []), ...(requestRows ?? [])], [reviewRows, requestRows]),
    leftOut: [reviews, requests].reduce(
      (count, { currentData: list }) => count + (list ? list.meta.total - list.data.length : 0),
      0,
    ),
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
  const [days, setDays] = useState(firstDays);
  const daysQuery = useSame({ ...ofDays(query), ...days });
  const list = useGetTasksQuery(query, { skip: !isList || isUnknown });
  const board = useGetKanbanTasksQuery(query, { skip: view !== 'kanban' || isUnknown });
  const calendar = useGetCalendarTasksQuery(daysQuery, { skip: view !== 'calendar' || isUnknown });
  const {
    pinned,
    leftOut,
    isLoading: isPinLoading,
    failed: failedPins,
  } = usePinnedTasks(tab === 'my-work' && isList && page === 1);
  const [listed, boarded, dated] = [list.currentData, board.currentData, calendar.currentData];

  const latest = useMemo(() => {
    const tasks = { list: listed?.data, kanban: boarded?.tasks, calendar: dated?.tasks }[view];
    if (!tasks || isPinLoading) return undefined;
    return {
      tasks: shownTasks({ tasks, pinned, tab, userId, resolveAssignee }),
      paging: listed?.meta,
      board: view === 'kanban' ? boarded : undefined,
      /** More than there are tasks here, where the days of a calendar hold too many. */
      total: dated?.total,
      /** How many more wait for the person than stand above their own work. */
      moreToDecide: leftOut,
      view,
      tab,
      query,
      groupBy: filters.groupBy,
    };
  }, [
    listed,
    boarded,
    dated,
    view,
    isPinLoading,
    pinned,
    leftOut,
    tab,
    userId,
    resolveAssignee,
    query,
    filters.groupBy,
  ]);

  const [shown, setShown] = useState(latest);
  if (latest && latest !== shown) setShown(latest);

  const active = { list, kanban: board, calendar }[view];
  // An error outlasts the next try, so that nothing moves until that has come to an end.
  const failed = [...(active.error ? [active] : []), ...failedPins];
  return {
    /** Absent until the first answer of this kind of view. */
    shown: shown?.view === view ? shown : undefined,
    /** Something else was asked for than what shows. */
    isOutdated: !latest,
    /** There is nothing to show. */
    isFailed: active.isError && !active.currentData,
    /** What shows may not be all, or not the latest. */
    isPartial: latest !== undefined && failed.length > 0,
    retry: () => failed.forEach(({ refetch }) => void refetch()),
    setDays,
  };
};

/** A calendar has no pages and no order of its own. */
const ofDays = ({ page: _page, limit: _limit, sortBy: _by, sortOrder: _order, ...filter }: TaskListParams) =>
  filter;

export type ShownTasks = NonNullable<ReturnType<typeof useShownTasks>['shown']>;
