import { useEffect } from 'react';
import { useAppDispatch, useAppSelector } from '../../store/storeHooks.ts';
import { consumePendingPrompt } from '../assistantSlice.ts';
import type { useAgenticChat } from '../chat/useAgenticChat.ts';

/** A question that is asked before it is known whether chats can be saved is missing in the history for ever. */
const SAVING_KNOWN_WAIT_MS = 3000;

type Chat = Pick<ReturnType<typeof useAgenticChat>, 'isLoading' | 'sendMessage'> & { isSavingKnown: boolean };

/** Sends the question that another screen has prepared, as soon as the current chat can take it. */
export const usePendingPrompt = ({ isLoading, sendMessage, isSavingKnown }: Chat, onSent: () => void) => {
  const dispatch = useAppDispatch();
  const { pendingPrompt, pendingDisplayPrompt, startNewThread } = useAppSelector(state => state.assistant);

  useEffect(() => {
    if (pendingPrompt === null || isLoading) return undefined;
    const send = () => {
      sendMessage(pendingPrompt, [], { startNewThread, displayContent: pendingDisplayPrompt ?? undefined });
      dispatch(consumePendingPrompt());
      onSent();
    };
    // Never at once: a page that tries every effect twice would ask twice.
    const timer = setTimeout(send, isSavingKnown ? 0 : SAVING_KNOWN_WAIT_MS);
    return () => clearTimeout(timer);
  }, [
    pendingPrompt,
    pendingDisplayPrompt,
    startNewThread,
    isLoading,
    isSavingKnown,
    sendMessage,
    dispatch,
    onSent,
  ]);
};
