import type { BrowserWindow, WebContents } from 'electron';
import { tell } from './ipc.ts';

let isQuitting = false;

/** From now on, closing the main window really closes it. */
export const markQuitting = () => {
  isQuitting = true;
};

/** The application stays after all. */
export const unmarkQuitting = () => {
  isQuitting = false;
};

export const closeAction = (platform: NodeJS.Platform, isQuitting: boolean) => {
  if (isQuitting) return 'close';
  return platform === 'darwin' || platform === 'win32' ? 'hide' : 'minimize';
};

/** Keeps the window alive when its user closes it, so that calls and messages still arrive. */
export const hideOnClose = (window: BrowserWindow) => {
  let isSessionEnding = false;
  window.on('close', event => {
    const action = closeAction(process.platform, isQuitting || isSessionEnding);
    if (action === 'close') return;
    event.preventDefault();
    tell(window.webContents, 'window:closed', null);
    if (process.platform === 'darwin' && window.isFullScreen()) {
      // A window that is hidden in full screen leaves the screen black.
      window.once('leave-full-screen', () => window.hide());
      window.setFullScreen(false);
    } else {
      window[action]();
    }
  });
  // Windows waits for every window when its user logs off, who may still call that off and come back.
  window.on('query-session-end', () => {
    isSessionEnding = true;
  });
  window.on('focus', () => {
    isSessionEnding = false;
  });
};

/** A page that wants to be asked before it is left would keep its window open, and the application from ending. */
export const letClose = (page: WebContents) => {
  page.on('will-prevent-unload', event => event.preventDefault());
};
