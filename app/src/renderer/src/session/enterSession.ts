import { baseApi } from '../requests/baseApi.ts';
import type { AppDispatch } from '../store/store.ts';
import { type AuthUser, credentialsReceived } from './authSlice.ts';

/** Lets a person in who has just proved who they are. */
export const enterSession = async (dispatch: AppDispatch, accessToken: string, user: AuthUser) => {
  await window.api?.auth?.saveToken?.(accessToken);
  dispatch(credentialsReceived({ accessToken, user }));
  dispatch(baseApi.util.invalidateTags(['User']));
};
