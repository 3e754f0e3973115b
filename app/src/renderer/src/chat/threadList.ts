import type { ChatMessage, ChatThread } from '@morvela/contract/chat';
import { store } from '../store/store.ts';
import { chatApi } from './chatApi.ts';

const isLater = (one: ChatMessage, other: ChatMessage) =>
  Date.parse(one.createdAt) > Date.parse(other.createdAt);

/** Puts the message's thread first when the message is its newest. Answers whether the thread is listed. */
export const bumpThreadToTop = (threads: ChatThread[], message: ChatMessage): boolean => {
  const index = threads.findIndex(thread => thread.id === message.threadId);
  const thread = threads[index];
  if (!thread) return false;
  if (thread.latestMessage && !isLater(message, thread.latestMessage)) return true;
  thread.latestMessage = message;
  thread.updatedAt = message.createdAt;
  threads.unshift(...threads.splice(index, 1));
  return true;
};

/** Asks for the first page again, for a thread that isn't listed or has changed in more than a message. */
export const refreshThreadList = () =>
  store.dispatch(
    chatApi.endpoints.getChatThreads.initiate(undefined, { forceRefetch: true, subscribe: false }),
  );

/** The other person of a thread that has been listed. */
export const threadPerson = (threadId: string) =>
  chatApi.endpoints.getChatThreads
    .select()(store.getState())
    .data?.find(thread => thread.id === threadId)?.otherParticipant;

export const threadPersonName = (threadId: string): string | null => threadPerson(threadId)?.name || null;
