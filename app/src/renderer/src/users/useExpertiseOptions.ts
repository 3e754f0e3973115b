import { EXPERTISE_OPTIONS } from '@morvela/contract/expertise';
import { type UIEvent, useState } from 'react';
import { usePaused } from '../widgets/usePaused.ts';
import { formatExpertise } from './formatExpertise.ts';
import { useGetExpertisePagesInfiniteQuery, useGetExpertiseQuery } from './usersApi.ts';

type ExpertiseOption = { value: string; label: string };

type Config = {
  /** With it, the areas come page by page, as they are searched for and scrolled to. */
  pageSize?: number;
  /** What is chosen stays among the options, whatever is searched for. */
  selectedValues?: readonly string[];
};

const END_PIXELS = 20;
const NONE: readonly string[] = [];

/** Areas of expertise to choose from. */
export const useExpertiseOptions = ({ pageSize, selectedValues = NONE }: Config = {}) => {
  const isPaged = pageSize !== undefined;
  const [searchValue, setSearchValue] = useState('');
  const search = usePaused(searchValue);
  const all = useGetExpertiseQuery(undefined, { skip: isPaged });
  const pages = useGetExpertisePagesInfiniteQuery(
    { search: search || undefined, limit: pageSize ?? 0 },
    { skip: !isPaged },
  );
  const listed = isPaged ? pages.currentData?.pages.flatMap(page => page.data) : all.data;
  // An area may come twice when the catalogue changes while somebody scrolls.
  const found = new Map((listed ?? []).map(({ code, name }) => [code, { value: code, label: name }]));
  const offered: readonly ExpertiseOption[] =
    found.size === 0 && search === '' ? EXPERTISE_OPTIONS : [...found.values()];
  const missing = selectedValues
    .filter(code => offered.every(({ value }) => value !== code))
    .map(code => ({ value: code, label: formatExpertise([code]) }));

  const loadMore = () => {
    if (pages.hasNextPage && !pages.isFetching) void pages.fetchNextPage();
  };
  return {
    options: [...missing.toReversed(), ...offered],
    isLoading: isPaged ? pages.isFetching && !pages.isFetchingNextPage : all.isLoading,
    isLoadingMore: pages.isFetchingNextPage,
    hasMore: pages.hasNextPage,
    loadMore,
    onPopupScroll: ({ currentTarget: list }: UIEvent<HTMLElement>) => {
      if (list.scrollTop + list.clientHeight >= list.scrollHeight - END_PIXELS) loadMore();
    },
    onSearch: setSearchValue,
    searchValue,
  };
};
