import { Table, type TableProps } from 'antd';
import { Empty } from '../indicators/Empty.tsx';

export type DataTableProps<Row> = TableProps<Row>;

type Columns<Row> = NonNullable<TableProps<Row>['columns']>;

const OWN_PAGER = { showSizeChanger: true, showQuickJumper: true };

// A page of more rows draws only those in view, inside a box that scrolls.
const ROWS_DRAWN_WHOLE = 200;
const LONG_TABLE_HEIGHT_PX = 600;
const USUAL_COLUMN_WIDTH_PX = 140;

const widthOf = <Row,>(columns: Columns<Row>): number =>
  columns.reduce((total, column) => {
    if ('children' in column) return total + widthOf(column.children);
    return total + (typeof column.width === 'number' ? column.width : USUAL_COLUMN_WIDTH_PX);
  }, 0);

/** The control kit's table. A `pagination` of the caller's takes the place of the whole pager. */
export function DataTable<Row extends object>({
  size = 'middle',
  pagination = OWN_PAGER,
  virtual,
  scroll,
  locale,
  ...rest
}: DataTableProps<Row>) {
  const rowCount = rest.dataSource?.length ?? 0;
  const isLong = virtual ?? (pagination === false && rowCount > ROWS_DRAWN_WHOLE);
  return (
    <Table<Row>
      {...rest}
      size={size}
      pagination={pagination}
      locale={{ emptyText: <Empty description="No data" />, ...locale }}
      virtual={isLong}
      scroll={isLong ? withSizes(scroll, rest.columns) : scroll}
    />
  );
}

/** A table that draws only the rows in view must know its size in pixels. */
const withSizes = <Row,>(scroll: TableProps<Row>['scroll'], columns: Columns<Row> = []) => ({
  ...scroll,
  x: typeof scroll?.x === 'number' ? scroll.x : widthOf(columns),
  y: typeof scroll?.y === 'number' ? scroll.y : LONG_TABLE_HEIGHT_PX,
});
