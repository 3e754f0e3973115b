import { useEffect } from 'react';
import { useAppDispatch, useAppSelector } from '../../app/storeHooks.ts';
import { consumePendingPrompt } from '../assistantSlice.ts';
import type { useAgenticChat } from '../chat/useAgenticChat.ts';

type Chat = Pick<ReturnType<typeof useAgenticChat>, 'isLoading' | 'sendMessage'>;

/** Sends the question that another screen has prepared, as soon as the current chat can take it. */
export const usePendingPrompt = ({ isLoading, sendMessage }: Chat, onSent: () => void) => {
  const dispatch = useAppDispatch();
  const { pendingPrompt, pendingDisplayPrompt, startNewThread } = useAppSelector(state => state.assistant);

  useEffect(() => {
    if (pendingPrompt === null || isLoading) return undefined;
    // Not at once: a page that tries every effect twice would ask twice.
    const timer = setTimeout(() => {
      sendMessage(pendingPrompt, [], { startNewThread, displayContent: pendingDisplayPrompt ?? undefined });
      dispatch(consumePendingPrompt());
      onSent();
    });
    return () => clearTimeout(timer);
  }, [pendingPrompt, pendingDisplayPrompt, startNewThread, isLoading, sendMessage, dispatch, onSent]);
};
