import type { ChatMessage } from '@morvela/contract/chat';
import { MESSAGES_PAGE_SIZE } from '@morvela/contract/pageSizes';
import { useMemo, useState } from 'react';
import { useAppDispatch } from '../../store/storeHooks.ts';
import { chatApi, useGetChatMessagesQuery } from '../chatApi.ts';

const NONE: ChatMessage[] = [];

/** The messages of one thread, oldest first: the latest of them, and further pages as they are asked for. */
export const useInfiniteChatMessages = (threadId: string) => {
  const dispatch = useAppDispatch();
  const { data = NONE, isLoading, isFetching, isError, refetch } = useGetChatMessagesQuery({ threadId });
  const [older, setOlder] = useState({ isLoading: false, hasFailed: false, areAllHere: false });

  const loadOlder = async () => {
    const cursor = data.at(-1)?.id;
    if (!cursor || older.isLoading) return;
    setOlder({ ...older, isLoading: true });
    const asked = chatApi.endpoints.getChatMessages.initiate(
      { threadId, cursor },
      { subscribe: false, forceRefetch: true },
    );
    const { data: held = NONE, isSuccess, originalArgs } = await dispatch(asked);
    const added = held.length - 1 - held.findIndex(({ id }) => id === cursor);
    // Another request for the thread may have run, and this one with it not at all.
    const isAnswered = isSuccess && originalArgs?.cursor === cursor;
    setOlder({
      isLoading: false,
      hasFailed: !isSuccess,
      areAllHere: isAnswered && added < MESSAGES_PAGE_SIZE,
    });
  };

  return {
    messages: useMemo(() => data.toReversed(), [data]),
    isLoading,
    hasFailed: isError && data.length === 0,
    refetch,
    older: {
      hasMore: data.length >= MESSAGES_PAGE_SIZE && !older.areAllHere,
      isLoading: older.isLoading || isFetching,
      hasFailed: older.hasFailed,
      onLoadMore: () => void loadOlder(),
    },
  };
};
