import { isRejectedWithValue, type Middleware } from '@reduxjs/toolkit';
import { features } from '../features.ts';
import { getDefaultRevocationMessage } from '../session/invalidateSession.ts';
import { sessionRevoked } from '../session/authSlice.ts';
import {
  type ApiError,
  extractBackendErrorMessage,
  type FailedCallMeta,
  GENERIC_ERROR,
  isAccessRevokedError,
  isToldInPlace,
} from '../requests/apiErrors.ts';
import { showToast } from '../notices/toasts.ts';

const REVOCATION_TOAST_GAP_MS = 3000;

/** These show their failures inside the form, so they raise no toast. */
const INLINE_ERROR_ENDPOINTS = new Set(features.flatMap(({ ownErrors = [] }) => ownErrors));

let lastRevocationToastAt = -Infinity;

const showRevocation = (message: string) => {
  const now = performance.now();
  if (now - lastRevocationToastAt <= REVOCATION_TOAST_GAP_MS) return;
  lastRevocationToastAt = now;
  void showToast('error', message.trim() ? message : getDefaultRevocationMessage());
};

const showFailure = (error: ApiError, { arg }: FailedCallMeta) => {
  if (error.status === 401 || isAccessRevokedError(error)) return;
  if (arg?.endpointName && INLINE_ERROR_ENDPOINTS.has(arg.endpointName)) return;
  // A failed read without a word from the server leaves its trace on the screen that asked.
  const text = extractBackendErrorMessage(error) ?? (arg?.type === 'mutation' ? GENERIC_ERROR : '');
  if (!text) return;
  // Whoever made the call learns of its failure first, and may say it in its own place.
  setTimeout(() => {
    if (!isToldInPlace(error)) void showToast('error', text, `api-error:${text}`);
  });
};

/** Every failed call speaks up in one place, unless its own form does. */
export const errorToastMiddleware: Middleware = () => next => action => {
  if (sessionRevoked.match(action)) showRevocation(action.payload);
  else if (isRejectedWithValue(action))
    showFailure(action.payload as ApiError, action.meta as FailedCallMeta);
  return next(action);
};
