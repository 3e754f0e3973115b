import type { AppDispatch, RootState } from '../store/store.ts';
import { authApi } from './authApi.ts';
import { sessionVerified } from './authSlice.ts';
import { getFreshFirebaseIdToken } from './identityProvider.ts';

/**
 * Rights change while people work, and the server then closes their socket: asks anew who they are and what they may do.
 * A refusal ends the session with whatever is asked next.
 */
export const refreshPerson = () => async (dispatch: AppDispatch, getState: () => RootState) => {
  const before = getState().auth.user;
  const accessToken = await getFreshFirebaseIdToken().catch(() => undefined);
  if (!before || !accessToken) return;
  const { data: user } = await dispatch(authApi.endpoints.login.initiate({ idToken: accessToken }));
  const { user: current } = getState().auth;
  const isChanged = JSON.stringify(user) !== JSON.stringify(current);
  if (user && user.id === current?.id && isChanged) dispatch(sessionVerified({ accessToken, user }));
};
