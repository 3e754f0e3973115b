import { onAuthStateChanged, type User } from 'firebase/auth';
import { useEffect } from 'react';
import type { ApiError } from '../requests/apiErrors.ts';
import type { AppDispatch, RootState } from '../store/store.ts';
import { useAppDispatch } from '../store/storeHooks.ts';
import { authApi } from './authApi.ts';
import { sessionVerified, tokenRehydrated, unauthenticated } from './authSlice.ts';
import { getFirebaseAuth, signOutFirebase } from './identityProvider.ts';
import { assertHasActiveFirm, NoActiveFirmError } from './NoActiveFirmError.ts';

const isAccountRejected = (error: unknown): boolean => {
  const status = (error as Partial<ApiError> | null)?.status;
  return status === 401 || status === 403;
};

const clearStoredToken = async () => window.api?.auth?.clearToken?.().catch(() => {});

const endSession = (isNewest: () => boolean) => async (dispatch: AppDispatch) => {
  await clearStoredToken();
  if (isNewest()) dispatch(unauthenticated());
};

const verify = async (provided: User, isNewest: () => boolean, dispatch: AppDispatch) => {
  const accessToken = await provided.getIdToken();
  if (!isNewest()) return;
  await window.api?.auth?.saveToken?.(accessToken);
  if (!isNewest()) return;
  dispatch(tokenRehydrated(accessToken));
  const user = await dispatch(authApi.endpoints.login.initiate({ idToken: accessToken })).unwrap();
  assertHasActiveFirm(user);
  if (isNewest()) dispatch(sessionVerified({ accessToken, user }));
};

const isSignedInAs = ({ email }: User, { auth }: RootState) =>
  auth.status === 'authenticated' && auth.user?.email.toLowerCase() === email?.toLowerCase();

const restoreSession =
  (provided: User, isNewest: () => boolean) => async (dispatch: AppDispatch, getState: () => RootState) => {
    try {
      await verify(provided, isNewest, dispatch);
    } catch (error) {
      if (!isNewest()) return;
      console.error('Auth bootstrap failed', error);
      const isRefused = isAccountRejected(error) || error instanceof NoActiveFirmError;
      // The sign-in page has just let this person in; a dropped line must not throw them out again.
      if (!isRefused && isSignedInAs(provided, getState())) return;
      await clearStoredToken();
      if (!isNewest()) return;
      if (isRefused) await signOutFirebase();
      dispatch(unauthenticated());
    }
  };

/**
 * Restores the session after every start and follows the identity provider from then on. Each of its reports
 * begins a run; a run that is no longer the newest changes nothing any more.
 */
export const useAuthBootstrap = () => {
  const dispatch = useAppDispatch();
  useEffect(() => {
    let newest = 0;
    const unsubscribe = onAuthStateChanged(getFirebaseAuth(), provided => {
      newest += 1;
      const run = newest;
      const isNewest = () => run === newest;
      void dispatch(provided ? restoreSession(provided, isNewest) : endSession(isNewest));
    });
    return () => {
      newest = -1;
      unsubscribe();
    };
  }, [dispatch]);
};
