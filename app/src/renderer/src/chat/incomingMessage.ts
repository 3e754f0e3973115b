import type { ChatMessage } from '@morvela/contract/chat';
import { store } from '../store/store.ts';
import { isActiveThread } from './activeThread.ts';
import { chatApi } from './chatApi.ts';
import { bumpThreadToTop, refreshThreadList } from './threadList.ts';

/** A message has arrived, or one's own has come back from the server. */
export const applyIncomingMessage = (message: ChatMessage) => {
  const { threadId } = message;
  if (!threadId) return;
  const isOwn = message.senderId === store.getState().auth.user?.id;
  store.dispatch(
    chatApi.util.updateQueryData('getChatMessages', { threadId }, messages => {
      if (!messages.some(held => held.id === message.id)) messages.unshift(message);
    }),
  );

  let isListed = false;
  store.dispatch(
    chatApi.util.updateQueryData('getChatThreads', undefined, threads => {
      const thread = threads.find(({ id }) => id === threadId);
      const isRepeated = thread?.latestMessage?.id === message.id;
      isListed = bumpThreadToTop(threads, message);
      if (thread && !isOwn && !isRepeated && !isActiveThread(threadId)) {
        thread.unreadCount = (thread.unreadCount ?? 0) + 1;
      }
    }),
  );
  if (!isListed) void refreshThreadList();
};
