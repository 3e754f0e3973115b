import type {
  Huddle,
  HuddleHistoryItem,
  HuddleSettings,
  HuddleSettingsBody,
  HuddleSummary,
  HuddleTranscriptPage,
  JoinBundle,
  RecordingAvailability,
  RecordingLink,
  SpeechReportBody,
  StartHuddleBody,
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
    /** Older calls than the one that began then. The conversation holds them itself. */
    getHuddleHistoryPage: build.query<HuddleHistoryItem[], { threadId: string; before: string }>({
      query: ({ threadId, before }) => ({
        url: path`/huddles/thread/${threadId}/history`,
        params: { before },
      }),
      transformResponse: dataOf<HuddleHistoryItem[]>,
      keepUnusedDataFor: 0,
    }),
    leaveHuddle: build.mutation<unknown, string>({
      query: id => ({ url: path`/huddles/${id}/leave`, method: 'POST' }),
    }),
    getHuddleSettings: build.query<HuddleSettings, void>({
      query: () => '/huddles/settings',
      transformResponse: dataOf<HuddleSettings>,
      providesTags: [{ type: 'FirmSettings', id: 'HUDDLES' }],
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
    /** Whether a recorded call would be recorded from its beginning on. */
    getRecordingAvailability: build.query<RecordingAvailability, void>({
      query: () => '/huddles/recording-availability',
      transformResponse: dataOf<RecordingAvailability>,
      keepUnusedDataFor: 0,
    }),
    /** The addresses count for minutes, so they are asked for when they are needed. */
    getHuddleRecording: build.query<RecordingLink[], string>({
      query: id => path`/huddles/${id}/recording`,
      transformResponse: dataOf<RecordingLink[]>,
      keepUnusedDataFor: 0,
    }),
    getHuddleTranscript: build.query<HuddleTranscriptPage, { id: string; cursor?: string }>({
      query: ({ id, cursor }) => ({
        url: path`/huddles/${id}/transcript`,
        params: cursor === undefined ? {} : { cursor },
      }),
      transformResponse: dataOf<HuddleTranscriptPage>,
      keepUnusedDataFor: 0,
    }),
    retryHuddleTranscript: build.mutation<unknown, string>({
      query: id => ({ url: path`/huddles/${id}/transcript/retry`, method: 'POST' }),
    }),
    getHuddleSummary: build.query<HuddleSummary, string>({
      query: id => path`/huddles/${id}/summary`,
      transformResponse: dataOf<HuddleSummary>,
      keepUnusedDataFor: 30,
    }),
    retryHuddleSummary: build.mutation<unknown, string>({
      query: id => ({ url: path`/huddles/${id}/summary/retry`, method: 'POST' }),
    }),
    recordHuddleSpeech: build.mutation<unknown, SpeechReportBody & { id: string }>({
      query: ({ id, ...body }) => ({ url: path`/huddles/${id}/speech`, method: 'POST', body }),
    }),
    startHuddle: build.mutation<JoinBundle, StartHuddleBody>({
      query: body => ({ url: '/huddles', method: 'POST', body }),
      transformResponse: dataOf<JoinBundle>,
    }),
    joinHuddle: build.mutation<JoinBundle, { id: string; acknowledgeRecording: boolean }>({
      query: ({ id, ...body }) => ({ url: path`/huddles/${id}/join`, method: 'POST', body }),
      transformResponse: dataOf<JoinBundle>,
    }),
    declineHuddle: build.mutation<unknown, string>({
      query: id => ({ url: path`/huddles/${id}/decline`, method: 'POST' }),
    }),
    /** It has rung here for long enough. */
    ringOutHuddle: build.mutation<unknown, string>({
      query: id => ({ url: path`/huddles/${id}/ring-out`, method: 'POST' }),
    }),
  }),
});

export const {
  useGetActiveHuddleQuery,
  useGetHuddleHistoryQuery,
  useGetHuddleSettingsQuery,
  useGetHuddleSummaryQuery,
  useGetHuddleTranscriptQuery,
  useLazyGetHuddleRecordingQuery,
  useRetryHuddleSummaryMutation,
  useRetryHuddleTranscriptMutation,
  useUpdateHuddleSettingsMutation,
} = huddlesApi;
