import { ToolbarMenu, ToolbarMenuItem } from '@morvela/ui';
import { ListFilter } from 'lucide-react';
import { type SyntheticEvent, useState } from 'react';
import { commonTexts } from '../locales/enCommon.ts';
import { ALL_FILTER_VALUE, type FilterOption } from './allFilter.ts';

export type ColumnFilterProps = {
  /** What is filtered by. */
  label: string;
  /** With "All" as the first. */
  options: FilterOption[];
  chosen: string[];
  onChange: (values: string[]) => void;
  isSingle?: boolean;
  /** Offers a box to search the options in. */
  hasSearch?: boolean;
};

const stop = (event: SyntheticEvent) => event.stopPropagation();

/** The filter in a column's header. Every choice counts at once. */
export const ColumnFilter = ({
  label,
  options,
  chosen,
  onChange,
  isSingle,
  hasSearch,
}: ColumnFilterProps) => {
  const { t } = commonTexts;
  const [open, setOpen] = useState(false);
  const [search, setSearch] = useState('');
  const isActive = chosen.length > 0;

  const openOrClose = (next: boolean) => {
    setOpen(next);
    setSearch('');
  };
  const choose = (value: string) => {
    const isChosen = chosen.includes(value);
    if (value === ALL_FILTER_VALUE) onChange([value]);
    else if (isSingle) onChange(isChosen ? [] : [value]);
    else onChange(isChosen ? chosen.filter(other => other !== value) : [...chosen, value]);
    if (isSingle) openOrClose(false);
  };

  const wanted = search.trim().toLowerCase();
  const shown = options.filter(({ text }) => text.toLowerCase().includes(wanted));
  const menu = (
    <div className="w-56">
      {hasSearch && (
        <input
          type="search"
          value={search}
          aria-label={t('filters.search', 'Search')}
          placeholder={t('filters.search', 'Search')}
          onChange={event => setSearch(event.target.value)}
          onKeyDown={event => ['Home', 'End'].includes(event.key) && event.stopPropagation()}
          className="mb-1 h-8 w-full rounded border px-2 text-[13px] outline-none focus:border-primary-600"
        />
      )}
      <div role="menu" aria-label={label} className="max-h-64 overflow-y-auto">
        {shown.map(({ text, value }) => (
          <ToolbarMenuItem
            key={value}
            label={<span className="min-w-0 truncate">{text}</span>}
            selected={value === ALL_FILTER_VALUE ? !isActive : chosen.includes(value)}
            onClick={() => choose(value)}
          />
        ))}
      </div>
    </div>
  );
  return (
    // The header's own click sorts, and what happens in the menu reaches it as well.
    <span role="presentation" onClick={stop} onKeyDown={stop}>
      <ToolbarMenu open={open} onOpenChange={openOrClose} content={menu}>
        <button
          type="button"
          aria-label={t('filters.filterBy', { defaultValue: 'Filter by {{column}}', column: label })}
          aria-haspopup="menu"
          aria-expanded={open}
          className={`flex size-6 cursor-pointer items-center justify-center rounded hover:bg-neutral-100 focus-visible:outline-2 focus-visible:outline-primary-600 ${isActive ? 'bg-primary-50 text-primary-600' : 'text-neutral-400'}`}
        >
          <ListFilter size={13} aria-hidden />
        </button>
      </ToolbarMenu>
    </span>
  );
};
