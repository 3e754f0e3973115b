import { FirebaseError } from 'firebase/app';
import { onAuthStateChanged, type User } from 'firebase/auth';
import { useEffect } from 'react';
import { authTexts } from '../locales/enAuth.ts';
import type { ApiError } from '../requests/apiErrors.ts';
import type { AppDispatch, RootState } from '../store/store.ts';
import { useAppDispatch } from '../store/storeHooks.ts';
import { authApi } from './authApi.ts';
import { sessionRevoked, sessionVerified, tokenRehydrated, unauthenticated } from './authSlice.ts';
import { getFirebaseAuth, isRefusedByProvider, signOutFirebase } from './identityProvider.ts';
import { assertHasActiveFirm, NoActiveFirmError } from './NoActiveFirmError.ts';

const FIRST_RETRY_MS = 1000;
const MAX_RETRY_MS = 10_000;

const isAccountRejected = (error: unknown): boolean => {
  const status = (error as Partial<ApiError> | null)?.status;
  return status === 401 || status === 403;
};

/** Nobody has said anything about the person: the line, a gateway or the server failed. */
const isUnanswered = (error: unknown): boolean => {
  if (error instanceof FirebaseError) return !isRefusedByProvider(error);
  const status = (error as Partial<ApiError> | null)?.status;
  return typeof status === 'number' ? status === 429 || status >= 500 : status !== undefined;
};

const clearStoredToken = async () => window.api?.auth?.clearToken?.().catch(() => {});

const endSession = (isNewest: () => boolean) => async (dispatch: AppDispatch, getState: () => RootState) => {
  // Nobody has asked for it here: the provider refused to go on, or the person signed out in another window.
  if (getState().auth.status === 'authenticated') dispatch(sessionRevoked(authTexts.t('login.sessionEnded')));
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
  (provided: User, isNewest: () => boolean, retryMs = FIRST_RETRY_MS) =>
  async (dispatch: AppDispatch, getState: () => RootState): Promise<void> => {
    try {
      await verify(provided, isNewest, dispatch);
    } catch (error) {
      if (!isNewest()) return;
      console.error('Auth bootstrap failed', error);
      const isStarting = () => isNewest() && getState().auth.status === 'loading';
      if (isUnanswered(error) && isStarting()) {
        await untilLineMayBeBack(retryMs);
        const nextMs = Math.min(2 * retryMs, MAX_RETRY_MS);
        if (isStarting()) await dispatch(restoreSession(provided, isNewest, nextMs));
        return;
      }
      const isRefused = isAccountRejected(error) || error instanceof NoActiveFirmError;
      // The sign-in page has just let this person in; a dropped line must not throw them out again.
      if (!isRefused && isSignedInAs(provided, getState())) return;
      await clearStoredToken();
      if (!isNewest()) return;
      if (isRefused) await signOutFirebase();
      dispatch(unauthenticated());
    }
  };

/** Many windows lose the same server at once, so each takes its own time; the browser may know of a line earlier. */
const untilLineMayBeBack = (ms: number) => {
  const { promise, resolve } = Promise.withResolvers<unknown>();
  setTimeout(resolve, ms * (0.5 + Math.random()));
  window.addEventListener('online', resolve, { once: true });
  return promise;
};

/**
 * Restores the session after every start and follows the identity provider from then on. Each of its reports
 * begins a run; a run that is no longer the newest changes nothing any more. Until somebody answers, the application
 * keeps starting: only a refusal leads to the sign-in page.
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
