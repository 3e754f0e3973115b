import { useEffect } from 'react';
import { CHAT_PAGE, useListAssistantChatsQuery } from './assistantChatsApi.ts';

const REFRESH_AFTER_SECONDS = 60;
const RETRY_MS = 30_000;

/** Whether chats can be saved and reopened now: as long as the backend can list them. Asked only while it matters. */
export const useSavedChatsAvailable = (isNeeded: boolean) => {
  const { isSuccess, isError, refetch } = useListAssistantChatsQuery(CHAT_PAGE, {
    skip: !isNeeded,
    refetchOnMountOrArgChange: REFRESH_AFTER_SECONDS,
  });
  // A chat that is begun meanwhile would never be saved.
  useEffect(() => {
    if (!isNeeded || !isError) return undefined;
    const retry = setTimeout(() => void refetch(), RETRY_MS);
    return () => clearTimeout(retry);
  }, [isNeeded, isError, refetch]);
  return {
    available: isNeeded && isSuccess,
    /** Whether the backend has answered, or failed to. */
    isKnown: isSuccess || isError,
    recheck: () => {
      if (isNeeded) void refetch();
    },
  };
};
