import type { EndReason, Huddle } from '@morvela/contract/huddles';
import { store } from '../store/store.ts';
import { toasts } from '../notices/toasts.ts';
import { inboxTexts } from '../locales/enInbox.ts';
import { huddlesApi } from './huddlesApi.ts';
import { huddleStore } from './huddleStore.ts';

/** This window's call, from the first moment of its beginning. The code that joins rooms comes with the first call. */
export type CallRoom = {
  /** The server says that someone else has joined, though they may not be heard yet. */
  markAnswered: () => void;
  setMicMuted: (isMuted: boolean) => Promise<void>;
  /** From now on, its microphone is closed and stays so. */
  close: () => Promise<void>;
};

const NOTICE_KEYS = {
  no_answer: 'noAnswer',
  alone: 'endedAlone',
  declined: 'declined',
  busy: 'busyPreview',
} as const satisfies Record<EndReason, string>;

let room: CallRoom | null = null;
let lastAnnouncedId: string | null = null;

export const holdCallRoom = (joined: CallRoom) => {
  room = joined;
};

/** For a call that has ended by itself, unless another has taken its place. */
export const forgetCallRoom = (ended: CallRoom) => {
  if (room === ended) room = null;
};

const closeRoom = async () => {
  const closing = room;
  room = null;
  // The call is over for this window, even when its room can't be left in good order.
  await closing?.close().catch(() => {});
};

export const noteCallAnswered = (huddleId: string) => {
  if (huddleStore.getState().call.huddleId === huddleId) room?.markAnswered();
};

export const setMicMuted = async (isMuted: boolean) => room?.setMicMuted(isMuted);

/** Says why a call ended by itself, once: the window and the server may both notice. */
export const announceAutoEnd = (huddleId: string, reason: string | undefined) => {
  if (!reason || !(reason in NOTICE_KEYS) || huddleId === lastAnnouncedId) return;
  lastAnnouncedId = huddleId;
  toasts.info(inboxTexts.t(`huddle.${NOTICE_KEYS[reason as EndReason]}`));
};

export const setCachedActiveHuddle = (threadId: string, huddle: Huddle | null) =>
  store.dispatch(huddlesApi.util.updateQueryData('getActiveHuddle', threadId, () => huddle));

export const forgetActiveHuddle = (threadId: string) => {
  huddleStore.clearThread(threadId);
  setCachedActiveHuddle(threadId, null);
};

/** Asks the server which call runs in a thread. Without an answer, what is known stays. */
export const refreshActiveHuddle = async (threadId: string) => {
  const answer = await store.dispatch(
    huddlesApi.endpoints.getActiveHuddle.initiate(threadId, { forceRefetch: true, subscribe: false }),
  );
  if (answer.isError) return;
  if (answer.data) huddleStore.upsertHuddle(answer.data);
  else forgetActiveHuddle(threadId);
};

/** Ends the call in this window alone: the server knows, or must not hear of it. */
export const dropHuddleCall = async () => {
  await closeRoom();
  // Another one may have begun meanwhile, whose state this is.
  if (!room) huddleStore.resetCall();
};

export const leaveHuddleCall = async () => {
  const { huddleId, threadId } = huddleStore.getState().call;
  await dropHuddleCall();
  if (huddleId) await store.dispatch(huddlesApi.endpoints.leaveHuddle.initiate(huddleId));
  if (threadId) await refreshActiveHuddle(threadId);
};
