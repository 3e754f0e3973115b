import type { ApiEnvelope } from '@morvela/contract/envelope';
import type { TaskDto, TaskKanbanColumn, TaskKanbanMeta } from '@morvela/contract/tasks';
import { DEFAULT_PAGE_SIZE } from '../formatters/pageSizes.ts';
import { mapToTriageTask } from './taskMappers.ts';
import type { TriageTask } from './taskRecords.ts';

/** The tasks of one status, as far as they are loaded. */
export type KanbanColumnPage = {
  title: string;
  total: number;
  page: number;
  hasMore: boolean;
  items: TriageTask[];
};

export type KanbanTasksResult = {
  /** By the server's status. */
  columns: Record<string, KanbanColumnPage>;
  /** Those of every column. */
  tasks: TriageTask[];
  total: number;
  perColumnLimit: number;
};

/** What a column's next page brings. */
export type KanbanColumnNext = {
  status: string;
  newItems: TriageTask[];
  page: number;
  hasMore: boolean;
  total: number;
};

type SentColumn = Partial<TaskKanbanColumn>;
/** Older servers send the tasks of each status without saying anything about pages. */
export type SentKanban = ApiEnvelope<
  { columns: Record<string, SentColumn> } | Record<string, TaskDto[]> | undefined,
  Partial<TaskKanbanMeta>
>;

const sentColumns = ({ data = {} }: SentKanban): Record<string, SentColumn> => {
  if ('columns' in data && !Array.isArray(data.columns)) return data.columns;
  const lists = Object.entries(data).filter(([, items]) => Array.isArray(items));
  return Object.fromEntries(lists.map(([status, items]) => [status, { items: items as TaskDto[] }]));
};

const toColumn = (status: string, sent: SentColumn): KanbanColumnPage => {
  const items = (sent.items ?? []).map(mapToTriageTask);
  return {
    title: sent.title || status,
    total: sent.total ?? items.length,
    page: sent.page ?? 1,
    hasMore: Boolean(sent.hasMore),
    items,
  };
};

export const toKanbanResult = (answer: SentKanban): KanbanTasksResult => {
  const columns = Object.fromEntries(
    Object.entries(sentColumns(answer)).map(([status, sent]) => [status, toColumn(status, sent)]),
  );
  const tasks = Object.values(columns).flatMap(column => column.items);
  return {
    columns,
    tasks,
    total: answer.meta?.total ?? tasks.length,
    perColumnLimit: answer.meta?.perColumnLimit ?? DEFAULT_PAGE_SIZE,
  };
};

export const toKanbanColumnNext = (
  answer: SentKanban,
  { status, page, limit }: { status: string; page: number; limit: number },
): KanbanColumnNext => {
  const sent = sentColumns(answer)[status] ?? {};
  const newItems = (sent.items ?? []).map(mapToTriageTask);
  return {
    status,
    newItems,
    page: sent.page ?? page,
    hasMore: sent.hasMore ?? (sent.total ?? 0) > page * limit,
    total: sent.total ?? newItems.length,
  };
};

const addMissing = (held: TriageTask[], more: readonly TriageTask[]) => {
  const ids = new Set(held.map(({ id }) => id));
  const added = more.filter(({ id }) => !ids.has(id));
  held.push(...added);
  return added;
};

/**
 * Adds a column's next page. The board may have begun anew while the page was on its way; a page that no longer
 * follows the one before it is left out, or those between would never show.
 */
export const mergeKanbanColumn = (
  board: KanbanTasksResult,
  { status, newItems, ...next }: KanbanColumnNext,
  askedPage: number,
) => {
  const column = board.columns[status];
  if (column && column.page !== askedPage - 1) return;
  const { title, items } = column ?? { title: status, items: [] };
  const added = addMissing(items, newItems);
  board.columns[status] = { title, items, ...next };
  addMissing(board.tasks, added);
};
