import { useCallback } from 'react';
import { useAppDispatch } from '../store/storeHooks.ts';
import { unauthenticated } from './authSlice.ts';
import { signOutFirebase } from './identityProvider.ts';

const lastThings: (() => Promise<unknown>)[] = [];

/** For what the server must still learn from the person who leaves. */
export const runBeforeLogout = (run: () => Promise<unknown>) => void lastThings.push(run);

/**
 * Signs the person out. When the host can't delete its stored token, the caller gets that failure; the session
 * ends all the same, since the identity provider has no user any more.
 */
export const useLogout = () => {
  const dispatch = useAppDispatch();
  return useCallback(async () => {
    await Promise.allSettled(lastThings.map(run => run()));
    dispatch(unauthenticated());
    await signOutFirebase();
    await window.api?.auth?.clearToken?.();
  }, [dispatch]);
};
