import { BrowserWindow, session } from 'electron';
import type { OAuthConsentResult } from '../shared/hostChannels.ts';
import { limitPermissions } from './permissions.ts';

/** Kept in memory and apart from the screens; all sign-in windows share it. */
const signInSession = () => {
  const shared = session.fromPartition('oauth-popup', { cache: false });
  limitPermissions(shared);
  return shared;
};

/** Shows a provider's page until it leads to `redirectUri`, which is caught before anything is asked of it. */
export const openOAuthWindow = (consentUrl: string, redirectUri: string) =>
  new Promise<OAuthConsentResult>(resolve => {
    const window = new BrowserWindow({
      width: 520,
      height: 680,
      title: 'Sign in',
      show: false,
      autoHideMenuBar: true,
      webPreferences: { sandbox: true, contextIsolation: true, session: signInSession() },
    });
    const finish = (result: OAuthConsentResult) => {
      resolve(result);
      if (!window.isDestroyed()) window.destroy();
    };
    const watch = (address: string, navigation?: Electron.Event) => {
      if (!leadsTo(redirectUri, address)) return;
      // A destroyed window goes a moment later: by then, the address would have been asked for.
      navigation?.preventDefault();
      finish({ success: true, callbackUrl: address });
    };

    window.once('ready-to-show', () => window.show());
    window.on('closed', () => resolve({ success: false, error: 'Window closed by user' }));
    const page = window.webContents;
    page.on('will-navigate', event => watch(event.url, event));
    page.on('will-redirect', event => watch(event.url, event));
    page.on('did-navigate', (_event, url) => watch(url));
    page.on('did-fail-load', (_event, _code, _description, url) => watch(url));
    window.loadURL(consentUrl).catch((error: NodeJS.ErrnoException) => {
      // Providers' pages often move on while they are still loading.
      if (error.code !== 'ERR_ABORTED') finish({ success: false, error: error.message });
      else if (!window.isDestroyed()) window.show();
    });
  });

const leadsTo = (redirectUri: string, address: string) => {
  const [wanted, found] = [URL.parse(redirectUri), URL.parse(address)];
  // The text alone would also match a longer host name.
  const isSameOrigin = wanted?.protocol === found?.protocol && wanted?.host === found?.host;
  return isSameOrigin && address.startsWith(redirectUri);
};
