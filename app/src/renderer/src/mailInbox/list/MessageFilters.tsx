import type { ConnectedAccount } from '@morvela/contract/integrations';
import { Button, SearchBar } from '@morvela/ui';
import dayjs from 'dayjs';
import { RefreshCw, SlidersHorizontal, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { lateScreen } from '../../loading/screen.tsx';
import { whenIdle } from '../../loading/whenIdle.ts';
import { componentsTexts } from '../../locales/enComponents.ts';
import type { ConversionFilter } from '../conversations.ts';

const FilterPanel = lateScreen(() => import('./FilterPanel.tsx').then(file => file.FilterPanel));

const CHIP_DATE_FORMAT = 'D MMM';

export type Filters = {
  conversion: ConversionFilter;
  /** Day keys, both or none. */
  dateFrom?: string;
  dateTo?: string;
  accountId?: string;
};

export type MessageFiltersProps = {
  search: string;
  onSearch: (text: string) => void;
  filters: Filters;
  onFilters: (filters: Filters) => void;
  /** Those of the shown channel. */
  accounts: readonly ConnectedAccount[];
  onRefresh: () => void;
  isRefreshing: boolean;
};

export const MessageFilters = ({
  search,
  onSearch,
  filters,
  onFilters,
  accounts,
  onRefresh,
  isRefreshing,
}: MessageFiltersProps) => {
  const { t } = componentsTexts;
  const [isOpen, setIsOpen] = useState(false);
  const chips = chipsOf(filters, accounts);
  useEffect(() => whenIdle(() => void FilterPanel.preload()), []);
  return (
    <div className="flex flex-col gap-2 border-b p-3">
      <div className="flex items-center gap-2">
        <SearchBar
          value={search}
          onChange={onSearch}
          placeholder={t('messageList.searchPlaceholder')}
          className="min-w-0 flex-1"
        />
        <Button
          variant={chips.length > 0 || isOpen ? 'primary' : 'secondary'}
          icon={<SlidersHorizontal size={14} aria-hidden />}
          aria-label={t('messageList.filters')}
          title={t('messageList.filters')}
          aria-expanded={isOpen}
          onClick={() => setIsOpen(!isOpen)}
        >
          {chips.length || null}
        </Button>
        <Button
          icon={<RefreshCw size={14} aria-hidden />}
          aria-label={t('messageList.refreshAria')}
          title={t('messageList.refreshAria')}
          loading={isRefreshing}
          disabled={isRefreshing}
          onClick={onRefresh}
        />
      </div>
      {isOpen && <FilterPanel filters={filters} onFilters={onFilters} accounts={accounts} />}
      {chips.length > 0 && (
        <div className="flex flex-wrap items-center gap-1.5">
          {chips.map(({ label, without }) => (
            <span
              key={label}
              className="inline-flex max-w-full items-center gap-1 rounded-full border border-primary-600/30 bg-primary-50 py-0.5 pr-1 pl-2.5 text-xs font-medium text-primary-600"
            >
              <span title={label} className="truncate">
                {label}
              </span>
              <button
                type="button"
                aria-label={t('messageList.removeFilter', { filter: label })}
                onClick={() => onFilters(without)}
                className="grid size-5 shrink-0 cursor-pointer place-items-center rounded-full hover:bg-primary-600/10 focus-visible:outline-2 focus-visible:outline-primary-600"
              >
                <X size={12} aria-hidden />
              </button>
            </span>
          ))}
          {chips.length > 1 && (
            <Button variant="link" size="small" onClick={() => onFilters({ conversion: 'all' })}>
              {t('messageList.clearFilters')}
            </Button>
          )}
        </div>
      )}
    </div>
  );
};

/** What is filtered by, each with the filters that remain without it. */
const chipsOf = (filters: Filters, accounts: readonly ConnectedAccount[]) => {
  const { conversion, dateFrom, dateTo, accountId } = filters;
  const account = accounts.length > 1 && accounts.find(({ id }) => id === accountId);
  return [
    conversion !== 'all' && {
      label: componentsTexts.t(`messageList.conversionShort.${conversion}`),
      without: { ...filters, conversion: 'all' as const },
    },
    dateFrom &&
      dateTo && {
        label: [dateFrom, dateTo].map(day => dayjs(day).format(CHIP_DATE_FORMAT)).join(' – '),
        without: { ...filters, dateFrom: undefined, dateTo: undefined },
      },
    account && { label: account.label, without: { ...filters, accountId: undefined } },
  ].filter(chip => typeof chip === 'object');
};
