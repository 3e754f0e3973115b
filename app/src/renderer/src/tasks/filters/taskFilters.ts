import { PERMISSIONS } from '@morvela/contract/permissions';
import type { TaskSortField, TaskSource, TaskStatus } from '@morvela/contract/tasks';
import type { TaskGroupBy, TaskListFilters } from '../../widgets/tableFiltersSlice.ts';
import type { FilterOption } from '../../widgets/allFilter.ts';
import { TASK_SOURCE_LABELS } from '../taskSources.ts';
import { mapBackendStatus, TASK_STATUS } from '../taskStatus.ts';

export type TaskView = 'list' | 'kanban' | 'calendar';
export type TaskTab = 'my-work' | 'all' | 'closed';

/** Any of these rights shows the whole firm's tasks. */
export const SEES_ALL_TASKS = [PERMISSIONS.TASKS_VIEW_ALL, PERMISSIONS.SETTINGS_ROLES_MANAGE];

export const firstTab = (mayViewAll: boolean): TaskTab => (mayViewAll ? 'all' : 'my-work');

export const NO_TASK_FILTERS: TaskListFilters = {
  priority: [],
  clientId: [],
  assignedToUserId: [],
  category: [],
  sourceFilter: [],
  statusFilter: [],
  overdue: false,
  groupBy: 'none',
  taskSearch: '',
  sortColumnKey: null,
  sortOrder: null,
};

export const isFiltering = (filters: TaskListFilters) =>
  Object.entries(filters).some(([name, value]) =>
    Array.isArray(value) ? value.length > 0 : value !== NO_TASK_FILTERS[name as keyof TaskListFilters],
  );

/** The server's sort field for each column of the list. */
export const TASK_SORT_FIELD: Readonly<Record<string, TaskSortField>> = {
  id: 'taskNumber',
  task: 'title',
  source: 'source',
  category: 'category',
  priority: 'priority',
  due: 'dueDate',
  created: 'createdAt',
  status: 'status',
};

export const GROUP_BY_OPTIONS = ['client', 'category', 'source', 'dueMonth'] as const satisfies TaskGroupBy[];

/** Keeps each group together across the pages. */
export const GROUP_SORT_FIELD: Readonly<Record<(typeof GROUP_BY_OPTIONS)[number], TaskSortField>> = {
  client: 'clientName',
  category: 'category',
  source: 'source',
  dueMonth: 'dueDate',
};

/** "Created from", in the order of its menu. */
export const SOURCE_GROUPS = [
  { key: 'compliance', sources: ['CALENDAR'] },
  { key: 'notice', sources: ['NOTICE'] },
  { key: 'email', sources: ['EMAIL'] },
  { key: 'whatsapp', sources: ['WHATSAPP'] },
  { key: 'chat', sources: ['CHAT'] },
  { key: 'manual', sources: ['MANUAL'] },
  { key: 'system', sources: ['SYSTEM', 'WEBHOOK'] },
] as const satisfies { key: string; sources: TaskSource[] }[];

type SourceGroup = (typeof SOURCE_GROUPS)[number];

export const isSourceGroupActive = ({ sources }: SourceGroup, chosen: readonly TaskSource[]) =>
  sources.every(source => chosen.includes(source));

export const toggleSourceGroup = (group: SourceGroup, chosen: readonly TaskSource[]): TaskSource[] => {
  const others = chosen.filter(source => !(group.sources as readonly TaskSource[]).includes(source));
  if (isSourceGroupActive(group, chosen)) return others;
  return [...chosen, ...group.sources.filter(source => !chosen.includes(source))];
};

export const SOURCE_FILTERS: FilterOption[] = (Object.keys(TASK_SOURCE_LABELS) as TaskSource[]).map(
  source => ({
    text: TASK_SOURCE_LABELS[source],
    value: source,
  }),
);

const FILTERED_STATUSES: TaskStatus[] = ['PENDING', 'IN_PROGRESS', 'REVIEW', 'COMPLETED', 'CLOSED'];

export const STATUS_FILTERS: FilterOption[] = FILTERED_STATUSES.map(status => ({
  text: TASK_STATUS[mapBackendStatus(status)].label,
  value: status,
}));
