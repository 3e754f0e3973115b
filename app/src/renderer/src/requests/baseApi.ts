import type { ApiEnvelope } from '@morvela/contract/envelope';
import {
  type BaseQueryApi,
  type BaseQueryFn,
  createApi,
  type FetchArgs,
  fetchBaseQuery,
} from '@reduxjs/toolkit/query/react';
import { screenSettings } from '../../../shared/buildSettings.ts';
import { type AuthState, tokenRehydrated } from '../session/authSlice.ts';
import { getFreshFirebaseIdToken } from '../session/identityProvider.ts';
import { invalidateSession } from '../session/invalidateSession.ts';
import { type ApiError, extractBackendErrorMessage, isAccessRevokedError } from './apiErrors.ts';
import { API_TAG_TYPES } from './apiTags.ts';

const LOGIN_URL = '/auth/login';

/** The data of an answer, for endpoints that need nothing else of it. */
export const dataOf = <Data>(answer: ApiEnvelope<Data>): Data => answer.data;

/** An address whose ids can't be taken for a part of it: path`/tasks/${id}/return-review`. */
export const path = (texts: TemplateStringsArray, ...ids: (string | number)[]): string =>
  String.raw({ raw: texts }, ...ids.map(encodeURIComponent));

/** Lists become repeated keys, absent values are left out. */
export const serializeParams = (params: Record<string, unknown>): string =>
  Object.entries(params)
    .flatMap(([key, value]) => (Array.isArray(value) ? value : [value]).map(one => [key, one] as const))
    .filter(([, value]) => value != null)
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(String(value))}`)
    .join('&');

const authOf = (api: Pick<BaseQueryApi, 'getState'>) => (api.getState() as { auth: AuthState }).auth;

const rawBaseQuery = fetchBaseQuery({
  baseUrl: `${screenSettings.backendUrl}/api`,
  paramsSerializer: serializeParams,
  prepareHeaders: (headers, api) => {
    const { accessToken, user } = authOf(api);
    if (accessToken) headers.set('authorization', `Bearer ${accessToken}`);
    if (user?.activeFirmId) headers.set('x-firm-id', user.activeFirmId);
  },
}) as BaseQueryFn<string | FetchArgs, unknown, ApiError>;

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
export const baseQueryWithReauth: typeof rawBaseQuery = async (request, api, options) => {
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

/** All server data goes through this one client. Features inject their endpoints. */
export const baseApi = createApi({
  reducerPath: 'api',
  baseQuery: baseQueryWithReauth,
  tagTypes: API_TAG_TYPES,
  refetchOnReconnect: true,
  endpoints: () => ({}),
});
