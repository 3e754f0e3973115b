import type {
  AppRating,
  FeedbackIssue,
  FeedbackStatus,
  IssueReportBody,
  RatingBody,
} from '@morvela/contract/feedback';
import { baseApi, dataOf, path } from '../requests/baseApi.ts';

export const feedbackApi = baseApi.injectEndpoints({
  endpoints: build => ({
    getFeedbackStatus: build.query<FeedbackStatus, void>({
      query: () => '/feedback/status',
      transformResponse: dataOf<FeedbackStatus>,
      providesTags: ['FeedbackStatus'],
    }),
    submitRating: build.mutation<AppRating, RatingBody>({
      query: body => ({ url: '/feedback/rating', method: 'POST', body }),
      transformResponse: dataOf<AppRating>,
      // The help page thanks at once, without waiting for the status to be fetched again.
      onQueryStarted: async (_rating, { dispatch, queryFulfilled }) => {
        const saved = await queryFulfilled.then(
          ({ data }) => data,
          () => undefined,
        );
        if (!saved) return;
        const { rating, comment, createdAt } = saved;
        const status = { hasRated: true, myRating: rating === null ? null : { rating, comment, createdAt } };
        dispatch(feedbackApi.util.updateQueryData('getFeedbackStatus', undefined, () => status));
      },
      invalidatesTags: ['FeedbackStatus'],
    }),
    getMyIssues: build.query<FeedbackIssue[], void>({
      query: () => '/feedback/issues',
      transformResponse: dataOf<FeedbackIssue[]>,
      providesTags: ['FeedbackIssues'],
    }),
    getMyIssue: build.query<FeedbackIssue, string>({
      query: id => path`/feedback/issues/${id}`,
      transformResponse: dataOf<FeedbackIssue>,
      providesTags: (_issue, _error, id) => [{ type: 'FeedbackIssues', id }],
    }),
    submitIssueReport: build.mutation<unknown, IssueReportBody>({
      query: body => ({ url: '/feedback/issues', method: 'POST', body }),
      transformResponse: dataOf<unknown>,
      invalidatesTags: ['FeedbackIssues'],
    }),
  }),
});

export const {
  useGetFeedbackStatusQuery,
  useSubmitRatingMutation,
  useGetMyIssuesQuery,
  useGetMyIssueQuery,
  useSubmitIssueReportMutation,
} = feedbackApi;
