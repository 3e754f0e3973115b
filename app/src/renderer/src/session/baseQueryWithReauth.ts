import { type BaseQueryApi, type FetchArgs, fetchBaseQuery } from '@reduxjs/toolkit/query';
import { screenSettings } from '../../../shared/buildSettings.ts';
import { extractBackendErrorMessage, isAccessRevokedError } from '../requests/apiErrors.ts';
import { type BaseQuery, serializeParams } from '../requests/baseApi.ts';
import { type AuthState, tokenRehydrated } from './authSlice.ts';
import { getFreshFirebaseIdToken } from './identityProvider.ts';
import { invalidateSession } from './invalidateSession.ts';

const LOGIN_URL = '/auth/login';

const authOf = (api: Pick<BaseQueryApi, 'getState'>) => (api.getState() as { auth: AuthState }).auth;

const rawBaseQuery = fetchBaseQuery({
  baseUrl: `${screenSettings.backendUrl}/api`,
  paramsSerializer: serializeParams,
  prepareHeaders: (headers, api) => {
    const { accessToken, user } = authOf(api);
    if (accessToken) headers.set('authorization', `Bearer ${accessToken}`);
    if (user?.activeFirmId) headers.set('x-firm-id', user.activeFirmId);
  },
}) as BaseQuery;

const isLoginRequest = (request: string | FetchArgs) =>
  (typeof request === 'string' ? request : request.url) === LOGIN_URL;

let refresh: { userId: string; token: Promise<string | undefined> } | undefined;

/** Requests that find their token expired at the same time share one refresh. */
const refreshToken = async (userId: string) => {
  if (refresh?.userId !== userId) {
    const started = {
      userId,
      token: getFreshFirebaseIdToken(true)
        .catch(() => undefined)
        .finally(() => {
          if (refresh === started) refresh = undefined;
        }),
    };
    refresh = started;
  }
  return refresh.token;
};

/** Sends a request; renews an expired token once, and ends the session when access was taken away. */
export const baseQueryWithReauth: BaseQuery = async (request, api, options) => {
  const senderId = authOf(api).user?.id;
  // An answer counts only for the person who asked: someone else may be signing in by now.
  const isSenderHere = () => authOf(api).user?.id === senderId;

  const answer = await rawBaseQuery(request, api, options);
  if (!answer.error || isLoginRequest(request) || !senderId || !isSenderHere()) return answer;

  const { status } = answer.error;
  if ((status === 401 || status === 403) && isAccessRevokedError(answer.error)) {
    await invalidateSession(api.dispatch, extractBackendErrorMessage(answer.error));
    return answer;
  }
  if (status !== 401) return answer;

  const token = await refreshToken(senderId);
  if (!isSenderHere()) return answer;
  if (!token) {
    if (navigator.onLine) await invalidateSession(api.dispatch, extractBackendErrorMessage(answer.error));
    return answer;
  }
  api.dispatch(tokenRehydrated(token));
  // This request can go on without the host's copy, which the next renewal replaces.
  window.api?.auth?.saveToken?.(token).catch(() => {});

  const retry = await rawBaseQuery(request, api, options);
  const isRefused =
    retry.error?.status === 401 || (retry.error?.status === 403 && isAccessRevokedError(retry.error));
  if (isRefused && isSenderHere())
    await invalidateSession(api.dispatch, extractBackendErrorMessage(retry.error));
  return retry;
};
