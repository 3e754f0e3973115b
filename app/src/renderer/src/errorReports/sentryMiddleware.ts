import { isRejectedWithValue, type Middleware } from '@reduxjs/toolkit';
import type { ApiError, FailedCallMeta } from '../requests/apiErrors.ts';
import {
  credentialsReceived,
  sessionRevoked,
  sessionVerified,
  unauthenticated,
} from '../session/authSlice.ts';
import {
  captureFailedCall,
  clearSentryUser,
  noteFailedCall,
  SENTRY_ENABLED,
  setSentryUser,
} from './rendererSentry.ts';

/** Faults of the server and unusable answers. A network that drops is nobody's fault. */
const shouldCapture = (status: ApiError['status']) =>
  typeof status === 'number' ? status >= 500 : status !== 'FETCH_ERROR';

const follow = (action: unknown) => {
  if (credentialsReceived.match(action)) {
    if (action.payload.user) setSentryUser(action.payload.user);
  } else if (sessionVerified.match(action)) setSentryUser(action.payload.user);
  else if (unauthenticated.match(action) || sessionRevoked.match(action)) clearSentryUser();
  else if (isRejectedWithValue(action)) {
    const { status } = action.payload as ApiError;
    const { arg } = action.meta as FailedCallMeta;
    const call = { endpoint: arg?.endpointName ?? 'unknown', kind: arg?.type ?? 'query', status };
    noteFailedCall(call);
    if (shouldCapture(status)) captureFailedCall(call);
  }
};

/** Error reports follow who is signed in, and which calls failed. */
export const sentryMiddleware: Middleware = () => next => action => {
  if (SENTRY_ENABLED) follow(action);
  return next(action);
};
