import type { BrowserWindow } from 'electron';

let isQuitting = false;

/** From now on, closing the main window really closes it. */
export const markQuitting = () => {
  isQuitting = true;
};

export const closeAction = (platform: NodeJS.Platform, isQuitting: boolean) => {
  if (isQuitting) return 'close';
  return platform === 'darwin' || platform === 'win32' ? 'hide' : 'minimize';
};

/** Keeps the window alive when its user closes it, so that calls and messages still arrive. */
export const hideOnClose = (window: BrowserWindow) => {
  window.on('close', event => {
    const action = closeAction(process.platform, isQuitting);
    if (action === 'close') return;
    event.preventDefault();
    if (process.platform === 'darwin' && window.isFullScreen()) {
      // A window that is hidden in full screen leaves the screen black.
      window.once('leave-full-screen', () => window.hide());
      window.setFullScreen(false);
    } else {
      window[action]();
    }
  });
  // Windows waits for every window when its user logs off.
  window.on('query-session-end', markQuitting);
};
