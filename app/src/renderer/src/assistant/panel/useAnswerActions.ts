import { type RefObject, useMemo, useState } from 'react';
import { useAppDispatch } from '../../store/storeHooks.ts';
import type { AnswerActions } from '../answers/ChatMessage.tsx';
import { clearFollowUps } from '../assistantSlice.ts';
import type { useAgenticChat } from '../chat/useAgenticChat.ts';

type Chat = Pick<ReturnType<typeof useAgenticChat>, 'chatId' | 'canAcceptMessageInChat' | 'sendMessage'>;

/** The quick reply that was given last. */
export type UsedReply = { messageKey: string; actionId: string };

/** What a press within the conversation does. While the assistant answers there is only one thing: nothing. */
export const useAnswerActions = (chat: Chat, field: RefObject<HTMLInputElement | null>) => {
  const { chatId, canAcceptMessageInChat, sendMessage } = chat;
  const dispatch = useAppDispatch();
  const [usedReply, setUsedReply] = useState<UsedReply | null>(null);

  const answerActions = useMemo((): AnswerActions => {
    const ask = (question: string) => {
      if (!canAcceptMessageInChat(chatId)) return;
      // What was pressed may go now, and the keyboard would be nowhere.
      field.current?.focus();
      dispatch(clearFollowUps());
      sendMessage(question);
    };
    return {
      onAsk: ask,
      // Without a text, its files are all there is to ask again.
      onRetry: ({ content, attachments }) => sendMessage(content, content.trim() ? [] : attachments),
      onQuickReply: (messageKey, { id, text, focus }) => {
        field.current?.focus();
        if (focus || !text || !canAcceptMessageInChat(chatId)) return;
        setUsedReply({ messageKey, actionId: id });
        ask(text);
      },
    };
  }, [chatId, canAcceptMessageInChat, sendMessage, dispatch, field]);
  return { answerActions, usedReply };
};
