import type { ChangePasswordBody, ForgotPasswordBody, LoginAnswer, LoginBody } from '@morvela/contract/auth';
import type { ApiEnvelope } from '@morvela/contract/envelope';
import { baseApi, dataOf } from '../requests/baseApi.ts';
import type { AuthUser } from './authSlice.ts';

const toAuthUser = ({ data }: ApiEnvelope<LoginAnswer>): AuthUser => {
  // Nobody may enter on an answer that doesn't say who they are in which firm.
  if (!Array.isArray(data.roles)) throw new Error('The login answer names no roles');
  const activeFirmId = data.roles[0]?.firmId ?? null;
  return {
    ...data,
    activeFirmId,
    activeFirmStatus: data.roles[0]?.firmStatus ?? null,
    tenantId: activeFirmId ?? '',
  };
};

export const authApi = baseApi.injectEndpoints({
  endpoints: build => ({
    login: build.mutation<AuthUser, Pick<LoginBody, 'idToken'>>({
      query: ({ idToken }) => ({
        url: '/auth/login',
        method: 'POST',
        body: { idToken, portal: 'CA' } satisfies LoginBody,
      }),
      transformResponse: toAuthUser,
    }),
    changePassword: build.mutation<unknown, ChangePasswordBody>({
      query: body => ({ url: '/auth/change-password', method: 'POST', body }),
      transformResponse: dataOf<unknown>,
    }),
    forgotPassword: build.mutation<unknown, ForgotPasswordBody>({
      query: body => ({ url: '/auth/forgot-password', method: 'POST', body }),
      transformResponse: dataOf<unknown>,
    }),
  }),
});

export const { useLoginMutation, useChangePasswordMutation, useForgotPasswordMutation } = authApi;
