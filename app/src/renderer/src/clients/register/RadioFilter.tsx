import { Button, cn, ToolbarMenu } from '@morvela/ui';
import { Search } from 'lucide-react';
import { type SyntheticEvent, useState } from 'react';
import { commonTexts } from '../../locales/enCommon.ts';
import { widgetsTexts } from '../../locales/enWidgets.ts';
import type { FilterOption } from '../../widgets/allFilter.ts';

type Props = {
  /** What is filtered by. */
  label: string;
  /** With "All" as the first. */
  options: FilterOption[];
  chosen?: string;
  onChange: (value: string | undefined) => void;
  /** Offers a box to search the options in. */
  hasSearch?: boolean;
};

const stop = (event: SyntheticEvent) => event.stopPropagation();

/** The filter in a column's header. One choice counts, once the menu closes. */
export const RadioFilter = ({ label, options, chosen, onChange, hasSearch }: Props) => {
  const { t } = widgetsTexts;
  const [isOpen, setIsOpen] = useState(false);
  const [picked, setPicked] = useState(chosen);
  const [typed, setTyped] = useState('');
  const openOrClose = (open: boolean) => {
    setIsOpen(open);
    setTyped('');
    if (open) setPicked(chosen);
    else if (picked !== chosen) onChange(picked);
  };
  const shown = options.filter(({ text }) => text.toLowerCase().includes(typed.trim().toLowerCase()));
  const menu = (
    <div className="-m-1 text-base">
      {hasSearch && (
        <label className="m-2 flex h-10 w-45.5 items-center gap-1 rounded-md border px-3 focus-within:border-primary-600">
          <Search size={14} aria-hidden />
          <input
            value={typed}
            aria-label={t('clientsTable.filters.search')}
            placeholder={t('clientsTable.filters.search')}
            onChange={event => setTyped(event.target.value)}
            className="min-w-0 flex-1 outline-none"
          />
        </label>
      )}
      <div
        role="menu"
        aria-label={label}
        className={cn('max-h-66 overflow-y-auto p-1', hasSearch && 'border-t')}
      >
        {shown.map(({ text, value }) => (
          <button
            key={value}
            type="button"
            role="menuitemradio"
            aria-checked={value === picked}
            onClick={() => setPicked(value)}
            className="group flex h-8 w-full cursor-pointer items-center gap-2 rounded-sm px-3 whitespace-nowrap hover:bg-neutral-900/4 aria-checked:bg-[#87c9ac] aria-checked:text-primary-600"
          >
            <span className="size-4 rounded-full border bg-surface-card group-aria-checked:border-5 group-aria-checked:border-primary-600" />
            {text}
          </button>
        ))}
      </div>
      <div className="flex justify-between border-t px-2 py-[7px]">
        <Button variant="link" size="small" disabled={!picked} onClick={() => setPicked(undefined)}>
          {t('clientsTable.filters.reset')}
        </Button>
        <Button variant="primary" size="small" onClick={() => openOrClose(false)}>
          {t('clientsTable.filters.apply')}
        </Button>
      </div>
    </div>
  );
  return (
    // The header's own click sorts, and what happens in the menu reaches it as well.
    <span role="presentation" className="-my-1 -mr-1.5 ml-1 flex" onClick={stop} onKeyDown={stop}>
      <ToolbarMenu open={isOpen} onOpenChange={openOrClose} placement="bottomRight" content={menu}>
        <button
          type="button"
          aria-label={commonTexts.t('filters.filterBy', {
            defaultValue: 'Filter by {{column}}',
            column: label,
          })}
          aria-haspopup="menu"
          aria-expanded={isOpen}
          className={cn(
            'flex h-7 cursor-pointer items-center rounded-md px-1 hover:bg-neutral-900/6 focus-visible:outline-2 focus-visible:outline-primary-600',
            chosen ? 'text-primary-600' : 'text-neutral-500/65 hover:text-neutral-500',
          )}
        >
          <svg viewBox="64 64 896 896" width={12} height={12} fill="currentColor" aria-hidden>
            <path d="M349 838c0 17.7 14.2 32 31.8 32h262.4c17.6 0 31.8-14.3 31.8-32V642H349v196zm531.1-684H143.9c-24.5 0-39.8 26.7-27.5 48l221.3 376h348.8l221.3-376c12.1-21.3-3.2-48-27.7-48z" />
          </svg>
        </button>
      </ToolbarMenu>
    </span>
  );
};
