import type { Dispatch } from '@reduxjs/toolkit';
import { authTexts } from '../locales/enAuth.ts';
import { sessionRevoked } from './authSlice.ts';
import { signOutFirebase } from './identityProvider.ts';
import { STRANGER } from './refusalText.ts';

/** Requests that were under way are refused for the same reason a moment later. */
const QUIET_MS = 2500;

let isLoggingOut = false;

export const getDefaultRevocationMessage = () => authTexts.t('login.sessionRevoked');

/** Signs the person out because the server says that their access is gone. */
export const invalidateSession = async (dispatch: Dispatch, message?: string) => {
  if (isLoggingOut) return;
  isLoggingOut = true;
  try {
    // First the words and the sign-in page: the provider's own sign-out would end the session without any.
    const reason = message === STRANGER ? undefined : message?.trim();
    dispatch(sessionRevoked(reason || getDefaultRevocationMessage()));
    await signOutFirebase();
    await window.api?.auth?.clearToken?.().catch(() => {});
  } finally {
    setTimeout(() => {
      isLoggingOut = false;
    }, QUIET_MS);
  }
};
