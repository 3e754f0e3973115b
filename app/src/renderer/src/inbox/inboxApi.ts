import type { ApiEnvelope } from '@morvela/contract/envelope';
import type { InboxUnreadCount } from '@morvela/contract/inbox';
import { baseApi } from '../requests/baseApi.ts';

export const inboxApi = baseApi.injectEndpoints({
  endpoints: build => ({
    getUnreadCount: build.query<InboxUnreadCount, void>({
      query: () => '/inbox/unread-count',
      transformResponse: ({ data }: ApiEnvelope<InboxUnreadCount | undefined>) =>
        data ?? { total: 0, byChannel: {} },
      providesTags: [{ type: 'Inbox', id: 'UNREAD_COUNT' }],
    }),
  }),
});

export const { useGetUnreadCountQuery } = inboxApi;
