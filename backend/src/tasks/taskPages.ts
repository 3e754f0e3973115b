import type { TaskListQuery, TaskSortField, TaskStatus } from '@morvela/contract/tasks';
import { and, count, eq, type SQL, sql, type SQLWrapper } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';
import { lastPageOf } from '../database/lastPageOf.ts';
import type { Member } from '../http/member.ts';
import { selectListedTasks } from './taskRecords.ts';
import { searchText, tasks } from './taskTable.ts';

type SortKey = { column: SQLWrapper; isDescending: boolean; isEmptyFirst: boolean };
/** Every sort ends with the number, so that each task has one place. An index of 0101_tasks.sql stands behind each. */
type Sort = SortKey[];

const COLUMNS: Record<TaskSortField, SQLWrapper[]> = {
  taskNumber: [],
  // Numbers are given out in the order of creation.
  createdAt: [],
  title: [searchText],
  source: [tasks.source],
  category: [tasks.category],
  priority: [tasks.priority],
  status: [tasks.status, tasks.dueDay],
  clientName: [tasks.clientName],
  dueDate: [tasks.dueDay],
  closedAt: [tasks.closedAt],
};

const sortBy = (field: TaskSortField, order: 'asc' | 'desc'): Sort => {
  const isDescending = order === 'desc';
  const isEmptyFirst = startsEmpty(field, isDescending);
  return [
    ...COLUMNS[field].map(column => ({ column, isDescending, isEmptyFirst })),
    { column: tasks.number, isDescending, isEmptyFirst: isDescending },
  ];
};

const startsEmpty = (field: TaskSortField, isDescending: boolean) => {
  // Who asks for the latest days wants to see days, so tasks without one come last there too.
  if (field === 'dueDate') return false;
  return field === 'closedAt' ? !isDescending : isDescending;
};

export const sortOf = ({ sortBy: field, sortOrder = 'asc' }: Pick<TaskListQuery, 'sortBy' | 'sortOrder'>) =>
  field && sortBy(field, sortOrder);

export const NEWEST_FIRST = sortBy('createdAt', 'desc');

/** On a board the most urgent come first; what is done, by when that was. */
export const boardSort = (status: TaskStatus) =>
  status === 'CLOSED' || status === 'NOT_A_TASK' ? sortBy('closedAt', 'desc') : sortBy('dueDate', 'asc');

type PageQuery = { where: SQL | undefined; sort: Sort; page: number; limit: number };

/**
 * One page with the exact total. A page beyond the end is the last one. What lies before a page is passed over in an
 * index alone, from whichever end is nearer.
 */
export const readPage = async (tx: Tx, { firmId }: Member, { where, sort, page, limit }: PageQuery) => {
  const counting = tx.select({ total: count() }).from(tasks).where(where);
  const rowsAt = (offset: number, size: number, isFromEnd: boolean) => {
    const numbers = sql`select ${tasks.number} from ${tasks} where ${where}
      order by ${orderBy(sort, isFromEnd)} limit ${size} offset ${offset}`;
    return selectListedTasks(tx)
      .where(and(eq(tasks.firmId, firmId), sql`${tasks.number} = any(array(${numbers}))`))
      .orderBy(orderBy(sort, false));
  };
  if (page === 1) {
    const [[counted], rows] = await Promise.all([counting, rowsAt(0, limit, false)]);
    const total = counted?.total ?? 0;
    return { rows, total, page, limit, lastPage: lastPageOf(total, limit) };
  }
  const total = (await counting)[0]?.total ?? 0;
  const lastPage = lastPageOf(total, limit);
  const shownPage = Math.min(page, lastPage);
  const before = (shownPage - 1) * limit;
  const size = Math.min(limit, total - before);
  const after = total - before - size;
  const rows = await (after < before ? rowsAt(after, size, true) : rowsAt(before, size, false));
  return { rows, total, page: shownPage, limit, lastPage };
};

const orderBy = (sort: Sort, isReversed: boolean) =>
  sql.join(
    sort.map(({ column, isDescending, isEmptyFirst }) => {
      const direction = sql.raw(isDescending === isReversed ? 'asc' : 'desc');
      return sql`${column} ${direction} nulls ${sql.raw(isEmptyFirst === isReversed ? 'last' : 'first')}`;
    }),
    sql`, `,
  );
