import { useCallback, useEffect, useState } from 'react';
import { store } from '../../store/store.ts';
import { useAppDispatch } from '../../store/storeHooks.ts';
import { type ClientListFilters, saveClientFilters } from '../../widgets/tableFiltersSlice.ts';
import { CLIENTS_PAGE_LIMIT } from '../clientsApi.ts';
import { NO_CLIENT_FILTERS } from './clientFilters.ts';

const SEARCH_PAUSE_MS = 300;

/** Filters, page and selection of the register. The filters outlast the screen, so that it opens as it was left. */
export const useClientFilters = () => {
  const dispatch = useAppDispatch();
  const [filters, setFilters] = useState(() => store.getState().tableFilters.clients ?? NO_CLIENT_FILTERS);
  const [search, setSearch] = useState(filters.query.trim());
  const [{ page, pageSize }, setPaging] = useState({ page: 1, pageSize: CLIENTS_PAGE_LIMIT });
  const [selectedIds, setSelectedIds] = useState<string[]>([]);

  const beginAnew = useCallback(() => {
    setPaging(paging => ({ ...paging, page: 1 }));
    setSelectedIds([]);
  }, []);
  /** Other clients are listed from their first page, and nobody stays selected unseen. */
  const change = useCallback(
    (changed: Partial<ClientListFilters>) => {
      setFilters(current => ({ ...current, ...changed }));
      if (changed.query === '') setSearch('');
      beginAnew();
    },
    [beginAnew],
  );

  useEffect(() => void dispatch(saveClientFilters(filters)), [dispatch, filters]);
  useEffect(() => {
    const typed = filters.query.trim();
    if (typed === search) return undefined;
    const pause = setTimeout(() => {
      setSearch(typed);
      beginAnew();
    }, SEARCH_PAUSE_MS);
    return () => clearTimeout(pause);
  }, [filters.query, search, beginAnew]);

  return {
    filters,
    search,
    isTyping: filters.query.trim() !== search,
    page,
    pageSize,
    selectedIds,
    setSelectedIds,
    change,
    type: (query: string) => setFilters(current => ({ ...current, query })),
    clear: () => change(NO_CLIENT_FILTERS),
    openPage: (newPage: number, newSize: number) => setPaging({ page: newPage, pageSize: newSize }),
  };
};
