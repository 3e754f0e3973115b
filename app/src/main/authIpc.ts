import { AUTH_CHANNELS } from '../shared/hostChannels.ts';
import { clearToken, getToken, saveToken } from './authToken.ts';
import { cancelGoogleSignIn, googleSignIn } from './googleSignIn.ts';
import { answer } from './ipc.ts';

export const registerAuthIpc = () => {
  answer(AUTH_CHANNELS.getToken, getToken);
  answer(AUTH_CHANNELS.saveToken, (_page, token) => {
    if (typeof token !== 'string' || !token)
      throw new Error('saveToken: a non-empty string token is required');
    return saveToken(token);
  });
  answer(AUTH_CHANNELS.clearToken, clearToken);
  answer(AUTH_CHANNELS.googleSignIn, googleSignIn);
  answer(AUTH_CHANNELS.cancelGoogleSignIn, cancelGoogleSignIn);
};
