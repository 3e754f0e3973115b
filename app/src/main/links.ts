import { shell, type BrowserWindow, type WindowOpenHandlerResponse } from 'electron';
import { hostSettings } from '../shared/buildSettings.ts';
import { isOwnAddress } from './appOrigin.ts';

const SYSTEM_SCHEMES = new Set(['http:', 'https:', 'mailto:', 'tel:']);

export const isFacebookAuthUrl = (address: string) => {
  const url = URL.parse(address);
  const isWebAddress = url?.protocol === 'https:' || url?.protocol === 'http:';
  return isWebAddress && hostSettings.facebookAuthHosts.includes(url.hostname);
};

/** Keeps the main window on the application's own pages: what leads elsewhere opens in the system. */
export const keepLinksOutside = (window: BrowserWindow) => {
  window.webContents.setWindowOpenHandler(({ url }) => {
    if (isFacebookAuthUrl(url)) return facebookPopup(window);
    openInSystem(url);
    return { action: 'deny' };
  });
  window.webContents.on('will-navigate', event => {
    if (isOwnAddress(event.url)) return;
    event.preventDefault();
    openInSystem(event.url);
  });
};

const facebookPopup = (parent: BrowserWindow): WindowOpenHandlerResponse => ({
  action: 'allow',
  overrideBrowserWindowOptions: {
    parent,
    width: 620,
    height: 780,
    autoHideMenuBar: true,
    webPreferences: { sandbox: true, contextIsolation: true },
  },
});

const openInSystem = (address: string) => {
  const url = URL.parse(address);
  if (!url || !SYSTEM_SCHEMES.has(url.protocol)) return;
  shell.openExternal(url.href).catch((error: Error) => {
    console.error('[links] could not open a link in the system:', error.message);
  });
};
