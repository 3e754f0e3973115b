import type { Huddle, HuddleHistoryItem } from '@morvela/contract/huddles';
import { baseApi, dataOf, path } from '../requests/baseApi.ts';

export const huddlesApi = baseApi.injectEndpoints({
  endpoints: build => ({
    /** The thread's running call. */
    getActiveHuddle: build.query<Huddle | null, string>({
      query: threadId => path`/huddles/thread/${threadId}`,
      transformResponse: dataOf<Huddle | null>,
    }),
    /** Calls that ring for the user now, so the answer is never kept. */
    getRingingHuddles: build.query<Huddle[], void>({
      query: () => '/huddles/ringing',
      transformResponse: dataOf<Huddle[]>,
      keepUnusedDataFor: 0,
    }),
    /** The thread's latest calls that have ended. */
    getHuddleHistory: build.query<HuddleHistoryItem[], string>({
      query: threadId => path`/huddles/thread/${threadId}/history`,
      transformResponse: dataOf<HuddleHistoryItem[]>,
    }),
    leaveHuddle: build.mutation<unknown, string>({
      query: id => ({ url: path`/huddles/${id}/leave`, method: 'POST' }),
    }),
    declineHuddle: build.mutation<unknown, string>({
      query: id => ({ url: path`/huddles/${id}/decline`, method: 'POST' }),
    }),
  }),
});
