import type {
  Huddle,
  HuddleHistoryItem,
  HuddleSettings,
  HuddleSettingsBody,
} from '@morvela/contract/huddles';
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
    getHuddleSettings: build.query<HuddleSettings, void>({
      query: () => '/huddles/settings',
      transformResponse: dataOf<HuddleSettings>,
    }),
    updateHuddleSettings: build.mutation<HuddleSettings, HuddleSettingsBody>({
      query: body => ({ url: '/huddles/settings', method: 'PUT', body }),
      transformResponse: dataOf<HuddleSettings>,
      onQueryStarted: async (_changes, { dispatch, queryFulfilled }) => {
        const { data: settings } = await queryFulfilled.catch(() => ({ data: null }));
        if (settings)
          dispatch(huddlesApi.util.updateQueryData('getHuddleSettings', undefined, () => settings));
      },
    }),
    declineHuddle: build.mutation<unknown, string>({
      query: id => ({ url: path`/huddles/${id}/decline`, method: 'POST' }),
    }),
  }),
});

export const { useGetHuddleSettingsQuery, useUpdateHuddleSettingsMutation } = huddlesApi;
