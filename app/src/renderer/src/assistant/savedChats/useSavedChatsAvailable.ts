import { CHAT_PAGE, useListAssistantChatsQuery } from './assistantChatsApi.ts';

const REFRESH_AFTER_SECONDS = 60;

/** Whether chats can be saved and reopened now: as long as the backend can list them. Asked only while the panel is open. */
export const useSavedChatsAvailable = (isPanelOpen: boolean) => {
  const { isSuccess, refetch } = useListAssistantChatsQuery(CHAT_PAGE, {
    skip: !isPanelOpen,
    refetchOnMountOrArgChange: REFRESH_AFTER_SECONDS,
  });
  return {
    available: isPanelOpen && isSuccess,
    recheck: () => {
      if (isPanelOpen) void refetch();
    },
  };
};
