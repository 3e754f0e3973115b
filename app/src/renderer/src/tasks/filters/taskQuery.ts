import type { TaskListFilters } from '../../widgets/tableFiltersSlice.ts';
import type { TaskListParams } from '../tasksApi.ts';
import { GROUP_SORT_FIELD, TASK_SORT_FIELD, type TaskTab, type TaskView } from './taskFilters.ts';

/** No title is longer, and a page of pasted text would not fit into an address. */
const LONGEST_SEARCH = 500;

export type TaskQueryInput = {
  filters: TaskListFilters;
  /** The search text once its typing has paused. */
  search: string;
  view: TaskView;
  tab: TaskTab;
  page: number;
  pageSize: number;
  /** The person who is signed in. */
  userId?: string;
};

/** What the list, the board and the calendar ask the server for. */
export const taskQuery = (input: TaskQueryInput): TaskListParams => {
  const { filters, search, view, tab, page, pageSize, userId } = input;
  const { statusFilter } = filters;
  const isList = view === 'list';
  const isClosedTab = tab === 'closed';
  return {
    priority: filters.priority,
    clientId: filters.clientId,
    assignedToUserId: tab === 'my-work' ? userId : filters.assignedToUserId,
    overdue: filters.overdue || undefined,
    category: filters.category,
    source: filters.sourceFilter,
    // The columns of a board have pages of their own and begin with their first.
    page: isList ? page : 1,
    limit: pageSize,
    search: search.slice(0, LONGEST_SEARCH).toWellFormed() || undefined,
    status: isClosedTab && statusFilter.length === 0 ? ['CLOSED', 'NOT_A_TASK'] : statusFilter,
    excludeClosed: (isList && !isClosedTab && statusFilter.length === 0) || undefined,
    ...sorting(input),
  };
};

const sorting = ({ filters, view, tab }: TaskQueryInput): Pick<TaskListParams, 'sortBy' | 'sortOrder'> => {
  const { groupBy, sortColumnKey, sortOrder } = filters;
  if (view === 'list' && groupBy !== 'none') return { sortBy: GROUP_SORT_FIELD[groupBy], sortOrder: 'asc' };
  const sortBy = TASK_SORT_FIELD[sortColumnKey ?? ''];
  if (sortBy && sortOrder) return { sortBy, sortOrder: sortOrder === 'ascend' ? 'asc' : 'desc' };
  if (tab === 'closed') return { sortBy: 'closedAt', sortOrder: 'desc' };
  // The columns of a board have an order of their own.
  return view === 'list' ? { sortBy: 'urgency' } : {};
};
