import type { Huddle, HuddleEventFrame } from '@morvela/contract/huddles';
import { screenSettings } from '../../../shared/buildSettings.ts';
import { store } from '../store/store.ts';
import { chatApi } from '../chat/chatApi.ts';
import { refreshThreadList } from '../chat/threadList.ts';
import { closeBusyCallNotice, showBusyCallNotice } from './busyCallNotice.ts';
import { notifyMissedHuddle } from './callAlerts.ts';
import { showTriedToReach } from './callNotices.ts';
import { announceAutoEnd, dropHuddleCall, noteCallAnswered, setCachedActiveHuddle } from './currentCall.ts';
import { huddlesApi } from './huddlesApi.ts';
import { huddleStore } from './huddleStore.ts';
import { ringedHuddles } from './ringedHuddles.ts';

/** Only for a thread whose past calls have been looked at. */
const refreshHistory = (threadId: string) => {
  const { getHuddleHistory } = huddlesApi.endpoints;
  if (getHuddleHistory.select(threadId)(store.getState()).isUninitialized) return;
  void store.dispatch(getHuddleHistory.initiate(threadId, { forceRefetch: true, subscribe: false }));
};

const ring = (huddle: Huddle) => {
  ringedHuddles.remember(huddle.id);
  if (huddleStore.getState().call.status === 'idle') huddleStore.setIncoming(huddle);
  else showBusyCallNotice(huddle);
};

const end = ({ huddle, reason }: HuddleEventFrame, myId: string | undefined) => {
  void refreshThreadList();
  // Such a call never began; the caller has been told by the refusal.
  if (reason === 'busy') {
    if (huddle.startedByUserId !== myId) showTriedToReach(huddle.threadId);
    return;
  }
  closeBusyCallNotice(huddle.id);
  if (ringedHuddles.take(huddle.id) && reason !== 'declined') notifyMissedHuddle(huddle.threadId);
  if (huddleStore.getState().call.huddleId !== huddle.id) return;
  announceAutoEnd(huddle.id, reason);
  void dropHuddleCall();
};

/** A call of one of the user's threads began, changed or ended. */
export const applyHuddleEvent = (event: HuddleEventFrame) => {
  const { kind, huddle } = event;
  const myId = store.getState().auth.user?.id;
  const isMine = huddle.startedByUserId === myId || huddle.participantIds.some(id => id === myId);
  const isCurrent = huddleStore.getState().call.huddleId === huddle.id;

  huddleStore.upsertHuddle(huddle);
  setCachedActiveHuddle(huddle.threadId, huddle.status === 'ACTIVE' ? huddle : null);
  if (isMine) {
    ringedHuddles.forget(huddle.id);
    closeBusyCallNotice(huddle.id);
  }
  if (isCurrent && huddle.participantIds.some(id => id !== myId)) noteCallAnswered(huddle.id);
  if (kind === 'started' && !isMine && !isCurrent) ring(huddle);
  if (huddleStore.getState().incoming?.id === huddle.id && (kind === 'ended' || isMine)) {
    huddleStore.setIncoming(null);
  }
  // Both people are in a call now, or no longer.
  if (kind === 'started' || kind === 'ended') store.dispatch(chatApi.util.invalidateTags(['ChatPresence']));
  if (kind !== 'started') refreshHistory(huddle.threadId);
  if (kind === 'ended') end(event, myId);
};

const isHuddleEvent = ({ kind, huddle }: Partial<HuddleEventFrame>) =>
  typeof kind === 'string' && typeof huddle?.id === 'string';

export const takeHuddleEvent = (event: HuddleEventFrame) => {
  if (screenSettings.huddlesEnabled && isHuddleEvent(event)) applyHuddleEvent(event);
};
