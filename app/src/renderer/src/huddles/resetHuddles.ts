import { closeAllNotices } from '../notices/notices.ts';
import { closeBusyCallNotice } from './busyCallNotice.ts';
import { dropHuddleCall, leaveHuddleCall } from './currentCall.ts';
import { huddleStore } from './huddleStore.ts';
import { ringedHuddles } from './ringedHuddles.ts';
import { stopRinging } from './ringTone.ts';
import { stopFreeWatches } from './watchUntilFree.ts';

const forgetCalls = () => {
  stopRinging();
  closeBusyCallNotice();
  closeAllNotices();
  stopFreeWatches();
  ringedHuddles.reset();
  huddleStore.reset();
};

/** Leaves the call, which the server learns, and forgets everything about calls. */
export const leaveHuddlesForLogout = async () => {
  try {
    if (huddleStore.getState().call.huddleId) await leaveHuddleCall();
  } finally {
    forgetCalls();
  }
};

const dropHuddles = async () => {
  try {
    await dropHuddleCall();
  } finally {
    forgetCalls();
  }
};

/** The session is over, so nothing can be said to the server any more. */
export const resetHuddlesForSignOut = dropHuddles;

/** The call belongs to a firm that the user is not in any more. */
export const resetHuddlesForFirmSwitch = dropHuddles;
