import { useCallback } from 'react';
import { useAppDispatch } from '../store/storeHooks.ts';
import { unauthenticated } from './authSlice.ts';
import { signOutFirebase } from './identityProvider.ts';

const leaveCall = async () => {
  const { leaveHuddlesForLogout } = await import('../huddles/resetHuddles.ts');
  await leaveHuddlesForLogout();
};

/**
 * Signs the person out. When the host can't delete its stored token, the caller gets that failure; the session
 * ends all the same, since the identity provider has no user any more.
 */
export const useLogout = () => {
  const dispatch = useAppDispatch();
  return useCallback(async () => {
    await leaveCall().catch(() => {});
    await signOutFirebase();
    await window.api?.auth?.clearToken?.();
    dispatch(unauthenticated());
  }, [dispatch]);
};
