import { app, BrowserWindow } from 'electron';
import { answer } from './ipc.ts';
import { showWindow } from './mainWindow.ts';

// The dock belongs to the whole application, not to one window.
let dockBounceId: number | null = null;

/** Asks for the user's attention, in the taskbar or the dock, until told to stop. */
export const setAttention = (window: Electron.BrowserWindow, isActive: boolean) => {
  if (process.platform !== 'darwin') {
    window.flashFrame(isActive);
  } else if (isActive) {
    dockBounceId ??= app.dock?.bounce('critical') ?? null;
  } else if (dockBounceId !== null) {
    app.dock?.cancelBounce(dockBounceId);
    dockBounceId = null;
  }
};

/** Shows a window even while its user works in another application. */
export const bringToFront = (window: Electron.BrowserWindow) => {
  showWindow(window);
  if (process.platform === 'darwin') app.focus({ steal: true });
};

export const registerWindowControlIpc = () => {
  answer('window:focus', page => {
    const window = BrowserWindow.fromWebContents(page);
    if (window) showWindow(window);
  });
  answer('window:set-attention', (page, attention) => {
    const window = BrowserWindow.fromWebContents(page);
    const isRecord = typeof attention === 'object' && attention !== null && 'active' in attention;
    if (window && isRecord && typeof attention.active === 'boolean') setAttention(window, attention.active);
  });
};
