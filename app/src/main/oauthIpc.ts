import { OAUTH_CHANNELS, type OAuthConsentResult } from '../shared/hostChannels.ts';
import { answer } from './ipc.ts';
import { cancelOAuthInBrowser, openOAuthInBrowser } from './oauthInBrowser.ts';
import { openOAuthWindow } from './oauthWindow.ts';

const refuse = (error: string): OAuthConsentResult => ({ success: false, error });
const INVALID_ARGUMENTS = refuse('Invalid arguments');
const INVALID_URL = refuse('Invalid sign-in URL');

const isAllowedOAuthUrl = (address: string) => URL.parse(address)?.protocol === 'https:';

export const registerOAuthIpc = () => {
  answer(OAUTH_CHANNELS.openBrowser, (_page, consentUrl) => {
    if (typeof consentUrl !== 'string') return INVALID_ARGUMENTS;
    return isAllowedOAuthUrl(consentUrl) ? openOAuthInBrowser(consentUrl) : INVALID_URL;
  });
  answer(OAUTH_CHANNELS.cancelBrowser, cancelOAuthInBrowser);
  answer(OAUTH_CHANNELS.openWindow, (_page, consentUrl, redirectUri) => {
    if (typeof consentUrl !== 'string' || typeof redirectUri !== 'string') return INVALID_ARGUMENTS;
    if (!URL.canParse(redirectUri)) return INVALID_ARGUMENTS;
    return isAllowedOAuthUrl(consentUrl) ? openOAuthWindow(consentUrl, redirectUri) : INVALID_URL;
  });
};
