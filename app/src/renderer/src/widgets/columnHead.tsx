import { ChevronDown, ChevronsUpDown, ChevronUp } from 'lucide-react';
import type { SortOrder } from './tableFiltersSlice.ts';
import { ColumnFilter, type ColumnFilterProps } from './ColumnFilter.tsx';
import { TableHeaderLabel } from './TableHeaderLabel.tsx';

type HeadOptions = {
  sort?: {
    order: SortOrder | null;
    onChange: (order: SortOrder | null) => void;
    /** Shows that it can be sorted before it is, where the columns have room for that. */
    isMarked?: boolean;
  };
  /** It may go by another name than the column. */
  filter?: Omit<ColumnFilterProps, 'label'> & { label?: string };
};

const NEXT_ORDER = { none: 'ascend', ascend: 'descend', descend: null } as const;
const ARROWS = { none: ChevronsUpDown, ascend: ChevronUp, descend: ChevronDown } as const;
const ARIA_SORT = { ascend: 'ascending', descend: 'descending' } as const;

/** What the header cell of a column gets, for lists that the server sorts and filters. */
export const columnHead = (label: string, { sort, filter }: HeadOptions) => {
  const order = sort?.order;
  const Arrow = ARROWS[order ?? 'none'];
  return {
    onClick: sort && (() => sort.onChange(NEXT_ORDER[order ?? 'none'])),
    'aria-sort': order ? ARIA_SORT[order] : undefined,
    children: (
      <span className="flex items-center gap-1 whitespace-nowrap">
        {sort ? (
          // The click goes on to the whole cell, which sorts; the button is there for the keyboard.
          <button
            type="button"
            className="flex cursor-pointer items-center gap-0.5 rounded hover:brightness-60 focus-visible:outline-2 focus-visible:outline-primary-600"
          >
            <TableHeaderLabel>{label}</TableHeaderLabel>
            {(order || sort.isMarked) && (
              <Arrow size={13} aria-hidden className={order ? 'text-primary-600' : 'text-neutral-400'} />
            )}
          </button>
        ) : (
          <TableHeaderLabel>{label}</TableHeaderLabel>
        )}
        {filter && filter.options.length > 0 && <ColumnFilter label={label} {...filter} />}
      </span>
    ),
  };
};
