import {
  type AssistantMemory,
  CHAT_LIST_MAX,
  type RenameChatBody,
  type SavedChatList,
  type SavedChatMessages,
} from '@morvela/contract/assistant';
import { baseApi, path } from '../../requests/baseApi.ts';

/** How many chats are asked for at first, and how many more each time. */
export const CHAT_PAGE = 30;

/** These answers come without an envelope. */
export const assistantChatsApi = baseApi.injectEndpoints({
  endpoints: build => ({
    listAssistantChats: build.query<SavedChatList, number>({
      query: limit => ({ url: '/agentic/chat/list', params: { limit: Math.min(limit, CHAT_LIST_MAX) } }),
      providesTags: ['AssistantChat'],
    }),
    getAssistantChat: build.query<SavedChatMessages, string>({
      query: chatId => path`/agentic/chat/${chatId}/messages`,
      providesTags: ['AssistantChat'],
    }),
    renameAssistantChat: build.mutation<unknown, { chatId: string } & RenameChatBody>({
      query: ({ chatId, ...body }) => ({ url: path`/agentic/chat/${chatId}`, method: 'PATCH', body }),
      invalidatesTags: ['AssistantChat'],
    }),
    deleteAssistantChat: build.mutation<unknown, string>({
      query: chatId => ({ url: path`/agentic/chat/${chatId}`, method: 'DELETE' }),
      invalidatesTags: ['AssistantChat'],
    }),
    getAssistantMemory: build.query<AssistantMemory, void>({
      query: () => '/agentic/chat/memory',
      providesTags: ['AssistantMemory'],
    }),
    clearAssistantMemory: build.mutation<unknown, void>({
      query: () => ({ url: '/agentic/chat/memory', method: 'DELETE' }),
      invalidatesTags: ['AssistantMemory'],
    }),
  }),
});

export const {
  useListAssistantChatsQuery,
  useLazyGetAssistantChatQuery,
  useRenameAssistantChatMutation,
  useDeleteAssistantChatMutation,
  useGetAssistantMemoryQuery,
  useClearAssistantMemoryMutation,
} = assistantChatsApi;
