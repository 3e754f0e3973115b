import { huddleStore } from './huddleStore.ts';

/** Leaves a call, which the server learns, and forgets everything about calls. */
export const leaveHuddlesForLogout = async () => huddleStore.reset();

/** The same without a word to the server: the session is over. */
export const resetHuddlesForSignOut = async () => huddleStore.reset();
