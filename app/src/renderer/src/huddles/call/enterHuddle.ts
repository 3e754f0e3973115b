import type { Huddle, JoinBundle, StartHuddleBody } from '@morvela/contract/huddles';
import { store } from '../../store/store.ts';
import { leaveHuddleCall } from '../currentCall.ts';
import { huddlesApi } from '../huddlesApi.ts';
import { connectToHuddle, whileSwitching } from './connectToHuddle.ts';

type Answer = { data?: JoinBundle; error?: unknown };

const whoAsks = () => {
  const { user } = store.getState().auth;
  return user && `${user.id} ${user.activeFirmId}`;
};

let timesClosed = 0;
// On the desktop the page lives on, and nobody would see that their microphone is open.
window.api?.window?.onClosed?.(() => {
  timesClosed += 1;
  void leaveHuddleCall();
});

/**
 * An answer may come late: to somebody who has signed out, changed the firm, declined or closed the window, it opens no
 * microphone.
 */
const enter = async (ask: () => Promise<Answer>, isWanted = () => true) => {
  const [asker, timesClosedBefore] = [whoAsks(), timesClosed];
  const isSameSession = () => whoAsks() === asker;
  const isStillWanted = () => isWanted() && timesClosed === timesClosedBefore;
  const { data: bundle, error } = await whileSwitching(ask);
  if (bundle && isSameSession()) void connectToHuddle(bundle, isSameSession, isStillWanted);
  return { error };
};

/** Answers what was refused, if anything. The connection then shows its own failures. */
export const startHuddle = (wish: StartHuddleBody) =>
  enter(() => store.dispatch(huddlesApi.endpoints.startHuddle.initiate(wish)));

/** Joining accepts that the call is recorded, if it is. */
export const joinHuddle = ({ id, isRecorded }: Pick<Huddle, 'id' | 'isRecorded'>, isWanted?: () => boolean) =>
  enter(
    () => store.dispatch(huddlesApi.endpoints.joinHuddle.initiate({ id, acknowledgeRecording: isRecorded })),
    isWanted,
  );
