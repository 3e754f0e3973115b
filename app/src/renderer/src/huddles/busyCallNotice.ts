import type { Huddle } from '@morvela/contract/huddles';
import { closeNotice, showNotice } from '../notices/notices.ts';
import { store } from '../store/store.ts';
import { toasts } from '../notices/toasts.ts';
import { threadPersonName } from '../chat/threadList.ts';
import { i18n } from '../locales/catalogue.ts';
import { switchCall } from './currentCall.ts';
import { huddlesApi } from './huddlesApi.ts';
import { ringedHuddles } from './ringedHuddles.ts';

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

const switchTo = (huddle: Huddle) => {
  closeBusyCallNotice(huddle.id);
  switchCall(huddle).then(
    () => ringedHuddles.forget(huddle.id),
    () => toasts.error(i18n.t('huddle.joinError', { ns: 'inbox' })),
  );
};

/** Someone calls while the user is in a call: a notice takes the place of the ringing. */
export const showBusyCallNotice = (huddle: Huddle) => {
  closeBusyCallNotice();
  openFor = huddle.id;
  const t = i18n.getFixedT(null, 'inbox', 'huddle');
  const name = threadPersonName(huddle.threadId);
  void showNotice({
    key: noticeKey(huddle.id),
    tone: 'info',
    title: name ? t('callingTitle', { name }) : t('incomingTitle'),
    description: [t('busyBody'), huddle.isRecorded && t('incomingRecorded')].filter(Boolean).join(' '),
    seconds: BUSY_NOTICE_SECONDS,
    buttons: [
      { label: t('decline'), onClick: () => decline(huddle) },
      { label: t('leaveAndJoin'), isPrimary: true, onClick: () => switchTo(huddle) },
    ],
    onClose: () => {
      if (openFor === huddle.id) openFor = null;
    },
  });
};
