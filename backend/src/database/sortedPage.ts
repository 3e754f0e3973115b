import { count, type SQL, sql, type SQLWrapper } from 'drizzle-orm';
import type { PgColumn, PgTable } from 'drizzle-orm/pg-core';
import type { Tx } from './database.ts';
import { lastPageOf } from './lastPageOf.ts';

type SortKey = { column: SQLWrapper; isDescending: boolean; isEmptyFirst: boolean };
/** Ends with a column that tells all rows apart, so that each has one place. An index should stand behind it. */
export type Sort = SortKey[];

type PageQuery<Row> = {
  table: PgTable;
  /** Tells the rows apart, and is part of the indexes behind the sorts. */
  key: PgColumn;
  where: SQL | undefined;
  sort: Sort;
  page: number;
  limit: number;
  /** Reads the rows of the page whole. */
  select: (isOnPage: SQL, order: SQL) => PromiseLike<Row[]>;
};

/**
 * One page with the exact total. A page beyond the end is the last one. What lies before a page is passed over in an
 * index alone, from whichever end is nearer.
 */
export const readSortedPage = async <Row>(tx: Tx, query: PageQuery<Row>) => {
  const { table, key, where, sort, page, limit, select } = query;
  const counting = tx.select({ total: count() }).from(table).where(where);
  const rowsAt = (offset: number, size: number, isFromEnd: boolean) => {
    const keys = sql`select ${key} from ${table} where ${where ?? sql`true`}
      order by ${orderBy(sort, isFromEnd)} limit ${size} offset ${offset}`;
    return select(sql`${key} = any(array(${keys}))`, orderBy(sort, false));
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
