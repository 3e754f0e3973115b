import { type NoticeButton, showNotice } from '../notices/notices.ts';
import { store } from '../store/store.ts';
import { chatApi } from '../chat/chatApi.ts';
import { openThread } from '../chat/openThread.ts';
import { threadPerson, threadPersonName } from '../chat/threadList.ts';
import { inboxTexts } from '../locales/enInbox.ts';
import { watchUntilFree } from './watchUntilFree.ts';

const NOTICE_SECONDS = 8;
const CONFIRMATION_SECONDS = 3;

const { t } = inboxTexts;

const nameIn = (threadId: string) => threadPersonName(threadId) ?? t('huddle.teammate');

const openChatButton = (threadId: string): NoticeButton => ({
  label: t('huddle.openChat'),
  isPrimary: true,
  onClick: () => void openThread(threadId),
});

/** A colleague called while the user was in another call. */
export const showTriedToReach = (threadId: string) =>
  void showNotice({
    key: `huddle-tried-${threadId}`,
    tone: 'info',
    title: t('huddle.triedToReachYou', { name: nameIn(threadId) }),
    seconds: NOTICE_SECONDS,
    buttons: [openChatButton(threadId)],
  });

const notifyFree = (threadId: string) => {
  // The list of conversations says the same.
  store.dispatch(chatApi.util.invalidateTags(['ChatPresence']));
  void showNotice({
    key: `huddle-free-${threadId}`,
    tone: 'success',
    title: t('huddle.nowFree', { name: nameIn(threadId) }),
    seconds: 0,
    buttons: [openChatButton(threadId)],
  });
};

const readStatus = async (userId: string) => {
  const { data } = await store.dispatch(
    chatApi.endpoints.getPresence.initiate([userId], { forceRefetch: true, subscribe: false }),
  );
  return data?.find(presence => presence.userId === userId)?.status;
};

const watchColleague = (userId: string, threadId: string) => {
  watchUntilFree(userId, readStatus, () => notifyFree(threadId));
  void showNotice({
    key: `huddle-watch-${threadId}`,
    tone: 'info',
    title: t('huddle.willNotify'),
    seconds: CONFIRMATION_SECONDS,
  });
};

/** The colleague whom the user called is in another call. Offers to say when that is over. */
export const showCalleeBusyNotice = (threadId: string, text: string) => {
  const colleagueId = threadPerson(threadId)?.id;
  void showNotice({
    key: `huddle-callee-busy-${threadId}`,
    tone: 'warning',
    title: text,
    seconds: NOTICE_SECONDS,
    buttons: colleagueId
      ? [{ label: t('huddle.notifyWhenFree'), onClick: () => watchColleague(colleagueId, threadId) }]
      : [],
  });
};
