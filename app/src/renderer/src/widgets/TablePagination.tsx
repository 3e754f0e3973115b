import { Pagination } from 'antd';
import { DEFAULT_PAGE_SIZE_OPTIONS } from '../formatters/pageSizes.ts';

type Props = {
  total: number;
  page: number;
  pageSize: number;
  onChange: (page: number, pageSize: number) => void;
  loading?: boolean;
  pageSizeOptions?: number[];
  showSizeChanger?: boolean;
};

const rangeText = (total: number, page: number, pageSize: number) =>
  total === 0
    ? 'No results'
    : `Showing ${(page - 1) * pageSize + 1}–${Math.min(page * pageSize, total)} of ${total}`;

/** The footer of a table whose pages come from the server. */
export const TablePagination = ({
  total,
  page,
  pageSize,
  onChange,
  loading = false,
  pageSizeOptions = DEFAULT_PAGE_SIZE_OPTIONS,
  showSizeChanger = true,
}: Props) => (
  <div className="flex h-[61px] shrink-0 items-center justify-between gap-4 border-t px-4">
    <span className="text-[13px] whitespace-nowrap text-neutral-500 select-none">
      {rangeText(total, page, pageSize)}
    </span>
    <Pagination
      size="small"
      current={page}
      pageSize={pageSize}
      total={total}
      pageSizeOptions={pageSizeOptions}
      showSizeChanger={showSizeChanger}
      disabled={loading}
      onChange={(newPage, newPageSize) => onChange(newPage, newPageSize)}
    />
  </div>
);
