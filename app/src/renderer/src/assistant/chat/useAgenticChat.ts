import { useEffect, useLayoutEffect, useMemo, useState } from 'react';
import type { AskedChat } from '../assistantMessage.ts';
import { type AgenticChatOptions, type ChatEngineState, createChatEngine } from './chatEngine.ts';
import { messagesOf } from './chatStates.ts';

/** The saved chats that were asked something here, the latest first. It stays the same list while answers grow. */
const useSessionChats = ({ askedTimes, titles, chats }: ChatEngineState) => {
  const answering = [...askedTimes.keys()].filter(id => chats.get(id)?.loading).join(' ');
  return useMemo(
    () =>
      Array.from(askedTimes, ([chat_id, updated_at]): AskedChat => {
        const title = titles.get(chat_id) ?? null;
        return { chat_id, title, updated_at, answering: answering.includes(chat_id) };
      }).toSorted((a, b) => (a.updated_at < b.updated_at ? 1 : -1)),
    [askedTimes, titles, answering],
  );
};

/** The assistant's chats, for as long as the panel is there. Its functions stay the same. */
export const useAgenticChat = (options: AgenticChatOptions = {}) => {
  const [{ getState, setOptions, start, actions }] = useState(createChatEngine);
  // Callbacks that were drawn last are the ones to call.
  useLayoutEffect(() => setOptions(options));
  const [state, setState] = useState(getState);
  useEffect(() => start(setState), [start]);

  const { chatId, chats, titles } = state;
  return {
    ...actions,
    chatId,
    messages: messagesOf(chats, chatId),
    isLoading: chats.get(chatId)?.loading ?? false,
    chatTitle: titles.get(chatId) ?? null,
    sessionChats: useSessionChats(state),
  };
};
