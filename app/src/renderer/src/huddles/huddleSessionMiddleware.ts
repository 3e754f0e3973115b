import type { Middleware } from '@reduxjs/toolkit';
import { type AuthState, sessionRevoked, unauthenticated } from '../session/authSlice.ts';

/** A call ends with the session. The call code is fetched only now, so that it doesn't delay the start. */
const dropCalls = async () => {
  const { resetHuddlesForSignOut } = await import('./resetHuddles.ts');
  await resetHuddlesForSignOut();
};

export const huddleSessionMiddleware: Middleware<object, { auth: AuthState }> = store => next => action => {
  const isEnd = unauthenticated.match(action) || sessionRevoked.match(action);
  // The session ends whatever becomes of its call.
  if (isEnd && store.getState().auth.user) void dropCalls().catch(() => {});
  return next(action);
};
