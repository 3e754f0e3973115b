import type { ChatMessage } from '@morvela/contract/chat';
import { QueryStatus } from '@reduxjs/toolkit/query';
import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';
import { isActiveThread } from './activeThread.ts';
import { chatApi } from './chatApi.ts';
import { bumpThreadToTop, refreshThreadList } from './threadList.ts';

/**
 * An answer under way may have left the server before the message reached it, and would take the place of what is held:
 * it is asked for once more.
 */
const repeatRunningReads = (threadId: string) => {
  const state = store.getState();
  const { getChatThreads, getChatMessages } = chatApi.endpoints;
  const reads = [getChatThreads.select()(state), getChatMessages.select({ threadId })(state)];
  if (reads.some(({ status }) => status === QueryStatus.pending))
    store.dispatch(baseApi.util.invalidateTags(['ChatThread', { type: 'ChatMessage', id: threadId }]));
};

/** A frame goes to several people, and the address of a file is for one. */
const lacksAddress = ({ attachments }: ChatMessage) => attachments?.some(({ url }) => !url) ?? false;

const readNewest = (threadId: string) => {
  const { getChatMessages } = chatApi.endpoints;
  if (getChatMessages.select({ threadId })(store.getState()).data)
    void store.dispatch(getChatMessages.initiate({ threadId }, { forceRefetch: true, subscribe: false }));
};

/** A message has arrived, or one's own has come back from the server. */
export const applyIncomingMessage = (message: ChatMessage) => {
  const { threadId } = message;
  if (!threadId) return;
  repeatRunningReads(threadId);
  const isOwn = message.senderId === store.getState().auth.user?.id;
  store.dispatch(
    chatApi.util.updateQueryData('getChatMessages', { threadId }, messages => {
      const known = messages.findIndex(({ id }) => id === message.id);
      if (known === -1) messages.unshift(message);
      else if (!lacksAddress(message)) messages[known] = message;
    }),
  );
  if (lacksAddress(message)) readNewest(threadId);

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

/** The person has read it, here or on another device. */
export const applyThreadRead = (threadId: string) => {
  store.dispatch(
    chatApi.util.updateQueryData('getChatThreads', undefined, threads => {
      const thread = threads.find(({ id }) => id === threadId);
      if (thread) thread.unreadCount = 0;
    }),
  );
};

/** A colleague was deactivated, or is back. */
export const applyColleagueStatus = ({ userId, isActive }: { userId: string; isActive: boolean }) => {
  store.dispatch(
    chatApi.util.updateQueryData('getChatThreads', undefined, threads => {
      const thread = threads.find(({ otherParticipant: other }) => other.id === userId);
      if (thread) thread.otherParticipant.isActive = isActive;
    }),
  );
};
