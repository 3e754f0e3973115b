import { getInitials } from '@morvela/ui';
import { useGetChatThreadsQuery } from '../chat/chatApi.ts';
import { inboxTexts } from '../locales/enInbox.ts';

/** The other person of a thread, as far as the list of threads knows them. */
export const useThreadPerson = (threadId: string | null | undefined) => {
  const { data: threads } = useGetChatThreadsQuery();
  const found = threads?.find(({ id }) => id === threadId)?.otherParticipant.name;
  const name = found || inboxTexts.t('huddle.teammate');
  return { name, initials: getInitials(name) || '?' };
};
