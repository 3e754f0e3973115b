import { UPDATE_CHANNELS, type UpdateState } from '../shared/hostChannels.ts';
import { answer } from './ipc.ts';

/** A development run is never updated. */
export const answerWithoutUpdates = () => {
  const state: UpdateState = { status: 'not-available', version: null };
  answer(UPDATE_CHANNELS.state, () => state);
  answer(UPDATE_CHANNELS.check, () => state);
  answer(UPDATE_CHANNELS.restart, () => {});
};
