import type { ComponentProps, ReactNode } from 'react';
import { Spinner } from '../controls/Spinner.tsx';
import { Empty } from '../indicators/Empty.tsx';
import { cn } from '../theme/cn.ts';

export type PlainColumn<Row> = {
  key: string;
  head: ComponentProps<'th'>;
  cell: (row: Row) => ReactNode;
  isSorted?: boolean;
  /** For the last column: it stays in sight while the others are scrolled. */
  isFixed?: boolean;
};

export type PlainTableProps<Row> = {
  columns: PlainColumn<Row>[];
  rows: Row[];
  /** Other rows are on their way. */
  loading?: boolean;
  onRow: (row: Row) => ComponentProps<'tr'>;
};

const lookOf = ({ isSorted, isFixed }: Pick<PlainColumn<never>, 'isSorted' | 'isFixed'>) =>
  cn(isSorted && 'is-sorted', isFixed && 'is-fixed');

/**
 * Looks like `DataTable`, which takes many times as long to draw. What it stands in scrolls it both ways, and its head
 * stays at the top.
 */
export function PlainTable<Row extends { id: string }>({
  columns,
  rows,
  loading = false,
  onRow,
}: PlainTableProps<Row>) {
  return (
    <Spinner spinning={loading} className="w-max min-w-full">
      <table className="morvela-table">
        <thead>
          <tr>
            {columns.map(({ key, head, ...column }) => (
              <th key={key} scope="col" {...head} className={cn(lookOf(column), head.className)} />
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map(row => (
            <tr key={row.id} {...onRow(row)}>
              {columns.map(({ key, cell, ...column }) => (
                <td key={key} className={lookOf(column)}>
                  {cell(row)}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      {rows.length === 0 && <Empty description="No data" />}
    </Spinner>
  );
}
