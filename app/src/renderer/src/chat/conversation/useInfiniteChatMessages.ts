import type { ChatMessage } from '@morvela/contract/chat';
import { MESSAGES_PAGE_SIZE } from '@morvela/contract/pageSizes';
import { useMemo, useState } from 'react';
import { useAppDispatch } from '../../store/storeHooks.ts';
import { chatApi, useGetChatMessagesQuery } from '../chatApi.ts';

const NONE: ChatMessage[] = [];

type Older = {
  isLoading: boolean;
  hasFailed: boolean;
  /** The very first message of the thread, once it is known. After a long absence it may not be held any more. */
  firstId?: string;
};

/** The messages of one thread, oldest first: the latest of them, and further pages as they are asked for. */
export const useInfiniteChatMessages = (threadId: string) => {
  const dispatch = useAppDispatch();
  const { data = NONE, isLoading, isFetching, isError, refetch } = useGetChatMessagesQuery({ threadId });
  const [older, setOlder] = useState<Older>({ isLoading: false, hasFailed: false });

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
      firstId: isAnswered && added < MESSAGES_PAGE_SIZE ? held.at(-1)?.id : undefined,
    });
  };

  return {
    messages: useMemo(() => data.toReversed(), [data]),
    isLoading,
    hasFailed: isError && data.length === 0,
    refetch,
    older: {
      hasMore: data.length >= MESSAGES_PAGE_SIZE && data.at(-1)?.id !== older.firstId,
      isLoading: older.isLoading || isFetching,
      hasFailed: older.hasFailed,
      onLoadMore: () => void loadOlder(),
    },
  };
};
