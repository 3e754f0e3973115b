import { setupListeners } from '@reduxjs/toolkit/query';
import { tryAgainForCode } from '../loading/lineForCode.ts';
import { reloadShownData } from '../store/reloadShownData.ts';
import { refreshPerson } from '../session/refreshPerson.ts';
import { store } from '../store/store.ts';
import { createPendingRun, jitter } from './pendingRun.ts';

/** Answers that nothing shows are forgotten: whoever needs them next asks again. */
const forgetUnusedAnswers = setupListeners(
  store.dispatch,
  (dispatch, { onOnline }) =>
    () =>
      void dispatch(onOnline()),
);

/**
 * Runs once after every reopened socket, whatever closed it: what was said meanwhile reached nobody. It asks anew for
 * all that is on screen, so no feature has to do anything for it.
 */
export const catchUp = createPendingRun(() => void askForEverything(), jitter);

const askForEverything = async () => {
  tryAgainForCode();
  // First, so that nothing is asked for that the person may no longer see.
  await store.dispatch(refreshPerson());
  void store.dispatch(reloadShownData());
  forgetUnusedAnswers();
};
