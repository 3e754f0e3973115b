import type { ChatThread } from '@morvela/contract/chat';
import { useMemo } from 'react';
import { staffIdsOf, useGetTeamPresenceQuery } from '../chatApi.ts';
import type { PresenceMap } from './threadFilters.ts';

const POLL_MS = 60_000;
const FRESH_SECONDS = 15;

/** Where the colleagues of these threads are, looked up now and then while the window is in use. */
export const usePresence = (threads: readonly ChatThread[]): PresenceMap => {
  const ids = staffIdsOf(threads);
  const { data } = useGetTeamPresenceQuery(ids, {
    skip: ids.length === 0,
    pollingInterval: POLL_MS,
    skipPollingIfUnfocused: true,
    refetchOnMountOrArgChange: FRESH_SECONDS,
    refetchOnFocus: true,
  });
  return useMemo(() => new Map(data?.map(presence => [presence.userId, presence])), [data]);
};
