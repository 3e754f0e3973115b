import { useEffect } from 'react';
import { CHAT_PAGE, useListAssistantChatsQuery } from './assistantChatsApi.ts';

const REFRESH_AFTER_SECONDS = 60;
const RETRY_MS = 30_000;

/** Whether chats can be saved and reopened now: as long as the backend can list them. Asked only while the panel is open. */
export const useSavedChatsAvailable = (isPanelOpen: boolean) => {
  const { isSuccess, isError, refetch } = useListAssistantChatsQuery(CHAT_PAGE, {
    skip: !isPanelOpen,
    refetchOnMountOrArgChange: REFRESH_AFTER_SECONDS,
    refetchOnReconnect: true,
  });
  // A chat that is begun meanwhile would never be saved.
  useEffect(() => {
    if (!isPanelOpen || !isError) return undefined;
    const retry = setTimeout(() => void refetch(), RETRY_MS);
    return () => clearTimeout(retry);
  }, [isPanelOpen, isError, refetch]);
  return {
    available: isPanelOpen && isSuccess,
    recheck: () => {
      if (isPanelOpen) void refetch();
    },
  };
};
