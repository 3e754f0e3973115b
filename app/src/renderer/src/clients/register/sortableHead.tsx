import { cn } from '@morvela/ui';
import type { ComponentProps, ReactNode } from 'react';
import { widgetsTexts } from '../../locales/enWidgets.ts';
import type { SortOrder } from '../../widgets/tableFiltersSlice.ts';

const STEPS = {
  none: { next: 'ascend', tip: 'clientsTable.sort.ascending' },
  ascend: { next: 'descend', tip: 'clientsTable.sort.descending' },
  descend: { next: null, tip: 'clientsTable.sort.cancel' },
} as const;
const ARIA_SORT = { none: undefined, ascend: 'ascending', descend: 'descending' } as const;

/** What the header cell of a column gets that the backend sorts by. */
export const sortableHead = (
  title: ReactNode,
  order: SortOrder | null,
  onSort: (order: SortOrder | null) => void,
): ComponentProps<'th'> => {
  const { next, tip } = STEPS[order ?? 'none'];
  return {
    tabIndex: 0,
    'aria-sort': ARIA_SORT[order ?? 'none'],
    className:
      'cursor-pointer hover:bg-[#f0f0f0] focus-visible:outline-2 focus-visible:-outline-offset-2 focus-visible:outline-primary-600',
    onClick: () => onSort(next),
    onKeyDown: ({ key }) => key === 'Enter' && onSort(next),
    children: (
      <span data-tip={widgetsTexts.t(tip)} className="flex flex-1 items-center justify-between gap-1">
        {title}
        <svg viewBox="0 0 12 20" width={12} height={20} aria-hidden className="fill-neutral-500/65">
          <path d="M2 8.5h8L6 3.7z" className={cn(order === 'ascend' && 'fill-primary-600')} />
          <path d="M2 11.8h8L6 16.6z" className={cn(order === 'descend' && 'fill-primary-600')} />
        </svg>
      </span>
    ),
  };
};
