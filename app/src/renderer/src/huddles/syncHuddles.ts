import { store } from '../store/store.ts';
import { refreshActiveHuddle } from './currentCall.ts';
import { applyHuddleEvent } from './huddleEvents.ts';
import { huddlesApi } from './huddlesApi.ts';
import { huddleStore } from './huddleStore.ts';

/** A call may have begun to ring, or ended, while no socket was open. */
export const syncHuddlesAfterConnect = async () => {
  const { data: ringing = [] } = await store.dispatch(
    huddlesApi.endpoints.getRingingHuddles.initiate(undefined, { forceRefetch: true, subscribe: false }),
  );
  for (const huddle of ringing) applyHuddleEvent({ kind: 'started', huddle });
  await Promise.all(Object.keys(huddleStore.getState().activeByThread).map(refreshActiveHuddle));
};
