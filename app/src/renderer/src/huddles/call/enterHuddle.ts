import type { Huddle, JoinBundle, StartHuddleBody } from '@morvela/contract/huddles';
import { store } from '../../store/store.ts';
import { huddlesApi } from '../huddlesApi.ts';
import { connectToHuddle, whileSwitching } from './connectToHuddle.ts';

type Answer = { data?: JoinBundle; error?: unknown };

const whoAsks = () => {
  const { user } = store.getState().auth;
  return user && `${user.id} ${user.activeFirmId}`;
};

/** An answer may come late: to somebody who has signed out, changed the firm or declined, it opens no microphone. */
const enter = async (ask: () => Promise<Answer>, isWanted = () => true) => {
  const asker = whoAsks();
  const isSameSession = () => whoAsks() === asker;
  const { data: bundle, error } = await whileSwitching(ask);
  if (!bundle || !isSameSession()) return { error };
  if (isWanted()) void connectToHuddle(bundle, isSameSession);
  else void store.dispatch(huddlesApi.endpoints.leaveHuddle.initiate(bundle.huddle.id));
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
