import { type BaseQueryApi, type BaseQueryFn, type FetchArgs, fetchBaseQuery } from '@reduxjs/toolkit/query';
import { screenSettings } from '../../../shared/buildSettings.ts';
import { type ApiError, extractBackendErrorMessage, isAccessRevokedError } from '../requests/apiErrors.ts';
import { type BaseQuery, serializeParams } from '../requests/baseApi.ts';
import { ANSWER_TIMEOUT_MS, FILE_TIMEOUT_MS } from '../requests/timeouts.ts';
import { idOfTry } from '../requests/tries.ts';
import { type AuthState, tokenRehydrated } from './authSlice.ts';
import { getFreshFirebaseIdToken, isRefusedByProvider } from './identityProvider.ts';
import { invalidateSession } from './invalidateSession.ts';

const LOGIN_URL = '/auth/login';

const authOf = (api: Pick<BaseQueryApi, 'getState'>) => (api.getState() as { auth: AuthState }).auth;

const sendRequest = fetchBaseQuery({
  baseUrl: `${screenSettings.backendUrl}/api`,
  paramsSerializer: serializeParams,
  prepareHeaders: (headers, api) => {
    const { accessToken, user } = authOf(api);
    if (accessToken) headers.set('authorization', `Bearer ${accessToken}`);
    if (user?.activeFirmId) headers.set('x-firm-id', user.activeFirmId);
  },
}) as BaseQueryFn<FetchArgs, unknown, ApiError>;

const rawBaseQuery: BaseQuery = async (request, api, options) => {
  const args: FetchArgs = typeof request === 'string' ? { url: request } : request;
  const hasFile = args.body instanceof FormData || args.responseHandler !== undefined;
  const timed = { timeout: hasFile ? FILE_TIMEOUT_MS : ANSWER_TIMEOUT_MS, ...args };
  if (args.method !== 'POST' || hasFile) return sendRequest(timed, api, options);
  const { id, heard } = idOfTry(args);
  const answer = await sendRequest({ ...timed, headers: { 'x-try-id': id } }, api, options);
  heard(answer.error);
  return answer;
};

const isLoginRequest = (request: string | FetchArgs) =>
  (typeof request === 'string' ? request : request.url) === LOGIN_URL;

let refresh: { userId: string; token: Promise<string | undefined> } | undefined;

/**
 * Requests that find their token expired at the same time share one refresh. Answers nothing when the person was turned
 * away, and fails when nobody could be asked.
 */
const refreshToken = async (userId: string) => {
  if (refresh?.userId !== userId) {
    const started = {
      userId,
      token: getFreshFirebaseIdToken(true)
        .catch((error: unknown) => {
          if (isRefusedByProvider(error)) return undefined;
          throw error;
        })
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

  let token: string | undefined;
  try {
    token = await refreshToken(senderId);
  } catch (error) {
    return { error: { status: 'FETCH_ERROR', error: String(error) } };
  }
  if (!isSenderHere()) return answer;
  if (!token) {
    await invalidateSession(api.dispatch, extractBackendErrorMessage(answer.error));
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
