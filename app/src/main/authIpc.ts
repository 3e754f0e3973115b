import { AUTH_CHANNELS } from '../shared/hostChannels.ts';
import { clearToken, getToken, saveToken } from './authToken.ts';
import { answer } from './ipc.ts';
import { refuseForNow } from './stillToCome.ts';

export const registerAuthIpc = () => {
  answer(AUTH_CHANNELS.getToken, getToken);
  answer(AUTH_CHANNELS.saveToken, (_page, token) => {
    if (typeof token !== 'string' || !token)
      throw new Error('saveToken: a non-empty string token is required');
    return saveToken(token);
  });
  answer(AUTH_CHANNELS.clearToken, clearToken);
  refuseForNow(AUTH_CHANNELS.googleSignIn, AUTH_CHANNELS.cancelGoogleSignIn);
};
