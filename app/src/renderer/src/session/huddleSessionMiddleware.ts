import type { Middleware } from '@reduxjs/toolkit';
import { sessionRevoked, unauthenticated } from './authSlice.ts';

/** A call ends with the session. The call code is fetched only now, so that it doesn't delay the start. */
const dropCalls = async () => {
  const { resetHuddlesForSignOut } = await import('../huddles/resetHuddles.ts');
  await resetHuddlesForSignOut();
};

export const huddleSessionMiddleware: Middleware = () => next => action => {
  if (unauthenticated.match(action) || sessionRevoked.match(action)) void dropCalls().catch(() => {});
  return next(action);
};
