import {
  type ChatMessage,
  type ChatRecipient,
  type ChatThread,
  type Presence,
  type PresenceBody,
  PRESENCE_MAX_USERS,
  type SendMessageBody,
} from '@morvela/contract/chat';
import type { ApiEnvelope } from '@morvela/contract/envelope';
import { MESSAGES_PAGE_SIZE, THREADS_PAGE_SIZE } from '@morvela/contract/pageSizes';
import type { FetchArgs } from '@reduxjs/toolkit/query';
import { baseApi, dataOf, path } from '../requests/baseApi.ts';
import { append, putInFront } from '../requests/growingList.ts';

type ThreadsPage = { page?: number; search?: string } | void;
type MessagesPage = { threadId: string; cursor?: string };

const RECIPIENTS_PAGE_SIZE = 10;

const searchOf = (asked: ThreadsPage) => asked?.search?.trim() ?? '';

const askPresence = (body: PresenceBody): FetchArgs => ({ url: '/chat/presence', method: 'POST', body });

export const chatApi = baseApi.injectEndpoints({
  endpoints: build => ({
    /** One list that grows with its pages, shared by everyone who doesn't search; one list for each search. */
    getChatThreads: build.query<ChatThread[], ThreadsPage>({
      query: asked => ({
        url: '/chat/threads',
        params: {
          limit: THREADS_PAGE_SIZE,
          page: asked?.page ?? 1,
          search: searchOf(asked) || undefined,
        },
      }),
      transformResponse: dataOf<ChatThread[]>,
      serializeQueryArgs: ({ queryArgs }) => ({ search: searchOf(queryArgs).toLowerCase() }),
      forceRefetch: ({ currentArg, previousArg }) =>
        (currentArg?.page ?? 1) !== (previousArg?.page ?? 1) ||
        searchOf(currentArg) !== searchOf(previousArg),
      merge: (held, answer, { arg }) => {
        if ((arg?.page ?? 1) > 1) append(held, answer);
        else if (searchOf(arg)) return answer;
        else
          putInFront(held, answer, {
            hasMore: answer.length >= THREADS_PAGE_SIZE,
            versionOf: ({ id, updatedAt }) => `${id} ${updatedAt}`,
          });
        return undefined;
      },
      providesTags: ['ChatThread'],
    }),

    /** A thread's messages, newest first; older pages are added behind. */
    getChatMessages: build.query<ChatMessage[], MessagesPage>({
      query: ({ threadId, cursor }) => ({
        url: path`/chat/threads/${threadId}/messages`,
        params: { limit: MESSAGES_PAGE_SIZE, cursor },
      }),
      transformResponse: dataOf<ChatMessage[]>,
      serializeQueryArgs: ({ queryArgs: { threadId } }) => ({ threadId }),
      forceRefetch: ({ currentArg, previousArg }) => currentArg?.cursor !== previousArg?.cursor,
      merge: (held, answer, { arg }) => {
        if (arg.cursor) append(held, answer);
        else putInFront(held, answer, { hasMore: answer.length >= MESSAGES_PAGE_SIZE });
      },
      providesTags: (_messages, _error, { threadId }) => [{ type: 'ChatMessage', id: threadId }],
    }),

    /** With fresh addresses of its files: those that a page has shown for hours have expired. */
    getChatMessage: build.query<ChatMessage, string>({
      query: id => path`/chat/messages/${id}`,
      transformResponse: dataOf<ChatMessage>,
      keepUnusedDataFor: 0,
    }),

    /** Where a few people are at this moment. Ask it by force: a cached answer is of no use. */
    getPresence: build.query<Presence[], string[]>({
      queryFn: async (userIds, _api, _options, ask) => {
        let answer = await ask(askPresence({ userIds, fresh: true }));
        // An older server doesn't know `fresh`.
        if (answer.error?.status === 400) answer = await ask(askPresence({ userIds }));
        if (answer.error) return { error: answer.error };
        return { data: (answer.data as ApiEnvelope<Presence[] | undefined>).data ?? [] };
      },
    }),

    /** Whoever could not be asked for has none. */
    getTeamPresence: build.query<Presence[], string[]>({
      queryFn: async (userIds, _api, _options, ask) => {
        const chunks = Array.from({ length: Math.ceil(userIds.length / PRESENCE_MAX_USERS) }, (_, index) =>
          userIds.slice(index * PRESENCE_MAX_USERS, (index + 1) * PRESENCE_MAX_USERS),
        );
        const answers = await Promise.all(chunks.map(async chunk => ask(askPresence({ userIds: chunk }))));
        const [firstError] = answers.map(({ error }) => error);
        if (firstError && answers.every(({ error }) => error)) return { error: firstError };
        return {
          data: answers.flatMap(({ data }) => (data as ApiEnvelope<Presence[]> | undefined)?.data ?? []),
        };
      },
      providesTags: ['ChatPresence'],
    }),

    getRecipients: build.infiniteQuery<ChatRecipient[], string, number>({
      infiniteQueryOptions: {
        initialPageParam: 1,
        getNextPageParam: (last, _pages, page) => (last.length < RECIPIENTS_PAGE_SIZE ? undefined : page + 1),
      },
      query: ({ queryArg: search, pageParam: page }) => ({
        url: '/chat/recipients',
        params: { limit: RECIPIENTS_PAGE_SIZE, page, search: search || undefined },
      }),
      transformResponse: (answer: ApiEnvelope<{ recipients: ChatRecipient[] }>) => answer.data.recipients,
      // People come and go, and nothing tells of it.
      keepUnusedDataFor: 0,
    }),

    sendChatMessage: build.mutation<ChatMessage, SendMessageBody>({
      query: body => ({ url: '/chat/messages', method: 'POST', body }),
      transformResponse: dataOf<ChatMessage>,
      onQueryStarted: async (_body, { queryFulfilled }) => {
        const { applyIncomingMessage } = await import('./incomingMessage.ts');
        await queryFulfilled.then(
          ({ data }) => applyIncomingMessage(data),
          () => {},
        );
      },
    }),

    markThreadRead: build.mutation<null, string>({
      query: threadId => ({ url: path`/chat/threads/${threadId}/read`, method: 'PATCH' }),
      onQueryStarted: async (threadId, { dispatch, queryFulfilled }) => {
        let before: number | undefined;
        const setUnread = (count: number | undefined) =>
          dispatch(
            chatApi.util.updateQueryData('getChatThreads', undefined, threads => {
              // Found anew each time: messages move the threads about.
              const thread = threads.find(({ id }) => id === threadId);
              before ??= thread?.unreadCount;
              if (thread) thread.unreadCount = count;
            }),
          );
        setUnread(0);
        await queryFulfilled.catch(() => setUnread(before));
      },
    }),
  }),
});

export const {
  useGetChatThreadsQuery,
  useGetChatMessagesQuery,
  useLazyGetChatMessageQuery,
  useGetTeamPresenceQuery,
  useGetRecipientsInfiniteQuery,
  useSendChatMessageMutation,
  useMarkThreadReadMutation,
} = chatApi;

const PRESENCE_MAX_TOTAL = 500;

/** The colleagues whose presence these threads show, in an order that does not follow the threads about. */
export const staffIdsOf = (threads: readonly ChatThread[]) => {
  const people = threads.map(({ otherParticipant }) => otherParticipant);
  const ids = people
    .filter(({ type, isActive }) => type === 'staff' && isActive !== false)
    .map(({ id }) => id);
  return [...new Set(ids)].slice(0, PRESENCE_MAX_TOTAL).sort();
};
