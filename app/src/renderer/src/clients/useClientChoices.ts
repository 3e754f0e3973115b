import { PERMISSIONS } from '@morvela/contract/permissions';
import { usePermissions } from '../permissions/usePermissions.ts';
import { usePaused } from '../widgets/usePaused.ts';
import { useGetClientChoicesInfiniteQuery } from './clientsApi.ts';

type Options = { includeInactive?: boolean };

/** The clients that a typed text finds, page by page, for those who may see the firm's clients. */
export const useClientChoices = (typed: string, { includeInactive }: Options = {}) => {
  const mayView = usePermissions().has(PERMISSIONS.CLIENTS_VIEW);
  const search = usePaused(typed) || undefined;
  const answer = useGetClientChoicesInfiniteQuery({ search, includeInactive }, { skip: !mayView });
  const { data, isFetching, isFetchingNextPage, hasNextPage, isError, fetchNextPage, refetch } = answer;
  // While one pages through the list, the firm's clients may move on: the same one can come twice.
  const byId = new Map(data?.pages.flatMap(page => page.data).map(client => [client.id, client]));
  return {
    clients: [...byId.values()],
    isFetching,
    isFirstPageLoading: isFetching && !isFetchingNextPage,
    hasMore: hasNextPage,
    hasFailed: isError,
    loadMore: () => {
      if (hasNextPage && !isFetching) void fetchNextPage();
    },
    askAgain: isError ? refetch : undefined,
  };
};
