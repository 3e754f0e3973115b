import { inboxApi, useGetWhatsAppThreadQuery } from '../../inbox/inboxApi.ts';
import type { InboxMessage } from '../../inbox/inboxMessages.ts';
import { useAppDispatch } from '../../store/storeHooks.ts';
import { conversationOf } from '../conversations.ts';

/** The conversation of a message: the latest of it, and further pages as they are asked for. */
export const useWhatsAppThread = (message: InboxMessage) => {
  const dispatch = useAppDispatch();
  const asked = { conversation: conversationOf(message), messageId: message.id };
  const { data, error, isFetching, refetch } = useGetWhatsAppThreadQuery(asked, {
    refetchOnMountOrArgChange: true,
  });
  const pageToken = data?.nextPageToken;
  const loadOlder = () =>
    dispatch(
      inboxApi.endpoints.getWhatsAppThread.initiate(
        { ...asked, pageToken },
        { subscribe: false, forceRefetch: true },
      ),
    );
  return {
    thread: data,
    error: !isFetching && error,
    isFetching,
    refetch,
    older: {
      hasMore: Boolean(pageToken),
      isLoading: isFetching,
      hasFailed: Boolean(error),
      onLoadMore: () => void loadOlder(),
    },
  };
};
