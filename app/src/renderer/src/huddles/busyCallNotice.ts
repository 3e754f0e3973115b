import type { Huddle } from '@morvela/contract/huddles';
import { closeNotice, showNotice } from '../notices/notices.ts';
import { store } from '../store/store.ts';
import { toasts } from '../notices/toasts.ts';
import { threadPersonName } from '../chat/threadList.ts';
import { inboxTexts } from '../locales/enInbox.ts';
import { apiErrorMessage } from '../requests/apiErrors.ts';
import { huddlesApi } from './huddlesApi.ts';
import { ringedHuddles } from './ringedHuddles.ts';

const { t } = inboxTexts;

/** As long as a call rings. */
const BUSY_NOTICE_SECONDS = 60;

const noticeKey = (huddleId: string) => `huddle-busy-${huddleId}`;

let openFor: string | null = null;

/** Closes the notice; given a call, only that call's. */
export const closeBusyCallNotice = (huddleId?: string) => {
  if (openFor === null || (huddleId !== undefined && huddleId !== openFor)) return;
  closeNotice(noticeKey(openFor));
  openFor = null;
};

const decline = ({ id }: Huddle) => {
  closeBusyCallNotice(id);
  ringedHuddles.forget(id);
  void store.dispatch(huddlesApi.endpoints.declineHuddle.initiate(id));
};

const switchTo = async (huddle: Huddle) => {
  closeBusyCallNotice(huddle.id);
  const { joinHuddle } = await import('./call/enterHuddle.ts');
  const { error } = await joinHuddle(huddle);
  if (error) toasts.error(apiErrorMessage(error, t('huddle.joinError')));
  else ringedHuddles.forget(huddle.id);
};

/** Someone calls while the user is in a call: a notice takes the place of the ringing. */
export const showBusyCallNotice = (huddle: Huddle) => {
  closeBusyCallNotice();
  openFor = huddle.id;
  const name = threadPersonName(huddle.threadId);
  void showNotice({
    key: noticeKey(huddle.id),
    tone: 'info',
    title: name ? t('huddle.callingTitle', { name }) : t('huddle.incomingTitle'),
    description: [t('huddle.busyBody'), huddle.isRecorded && t('huddle.incomingRecorded')]
      .filter(Boolean)
      .join(' '),
    seconds: BUSY_NOTICE_SECONDS,
    buttons: [
      { label: t('huddle.decline'), onClick: () => decline(huddle) },
      { label: t('huddle.leaveAndJoin'), isPrimary: true, onClick: () => void switchTo(huddle) },
    ],
    onClose: () => {
      if (openFor === huddle.id) openFor = null;
    },
  });
};
