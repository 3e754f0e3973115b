import { BrowserWindow, type BrowserWindowConstructorOptions } from 'electron';
import { screensAddress } from './appOrigin.ts';
import { tellOfUpdates } from './autoUpdates.ts';
import { addContextMenu } from './contextMenu.ts';
import { registerWindowSentryEvents } from './errorReporting.ts';
import { hideOnClose } from './hideOnClose.ts';
import { keepLinksOutside } from './links.ts';
import { bridgeScript, icon } from './paths.ts';
import { OVERLAY_COLOURS, TITLE_BAR_HEIGHT } from './titleBarOverlay.ts';

const RELOAD_AFTER_CRASH_MS = 1000;

let mainWindow: BrowserWindow | null = null;

/** Opens the main window; a hidden one waits, in the taskbar on Linux, until its user asks for it. */
export const createWindow = (startHidden = false) => {
  const window = new BrowserWindow({
    show: false,
    minWidth: 1024,
    minHeight: 640,
    autoHideMenuBar: true,
    ...frameOptions(process.platform),
    webPreferences: {
      preload: bridgeScript,
      sandbox: true,
      contextIsolation: true,
      // Shows PDF files inside the screens.
      plugins: true,
      // A hidden window still has to ring for calls and to keep its connection.
      backgroundThrottling: false,
    },
  });
  mainWindow = window;
  tellOfUpdates(window);
  registerWindowSentryEvents(window);
  hideOnClose(window);
  showWhenReady(window, startHidden);
  reloadAfterCrash(window);
  window.on('focus', () => focusPage(window));
  window.on('restore', () => focusPage(window));
  keepLinksOutside(window);
  addContextMenu(window);
  window.loadURL(screensAddress).catch((error: Error) => {
    console.error('[window] could not load the screens:', error.message);
  });
  return window;
};

export const showWindow = (window: Electron.BrowserWindow) => {
  if (window.isMinimized()) window.restore();
  window.show();
  window.focus();
};

/** Shows the main window, or opens it anew when it is gone. */
export const openMainWindow = () => {
  if (mainWindow?.isDestroyed()) createWindow();
  else if (mainWindow) showWindow(mainWindow);
};

const frameOptions = (platform: NodeJS.Platform): BrowserWindowConstructorOptions => {
  if (platform === 'darwin') return { titleBarStyle: 'hiddenInset', trafficLightPosition: { x: 21, y: 18 } };
  return {
    titleBarStyle: 'hidden',
    titleBarOverlay: { ...OVERLAY_COLOURS, height: TITLE_BAR_HEIGHT },
    ...(platform === 'linux' && { icon }),
  };
};

/** Whenever it first comes into view, the window fills the screen. */
const showWhenReady = (window: BrowserWindow, startHidden: boolean) => {
  const maximize = () => window.maximize();
  if (!startHidden) {
    window.once('ready-to-show', () => {
      maximize();
      window.show();
    });
  } else if (process.platform === 'linux') {
    window.once('ready-to-show', () => {
      window.showInactive();
      window.minimize();
    });
    window.once('restore', maximize);
  } else {
    window.once('show', maximize);
  }
};

/** A page that crashed leaves its window blank for good, since closing it only hides it. */
const reloadAfterCrash = (window: BrowserWindow) => {
  window.webContents.on('render-process-gone', () => {
    // The pause keeps a page that crashes each time from taking up the whole machine.
    setTimeout(() => {
      if (!window.isDestroyed()) window.webContents.reload();
    }, RELOAD_AFTER_CRASH_MS);
  });
};

const focusPage = (window: BrowserWindow) => {
  if (!window.isDestroyed() && !window.webContents.isDestroyed()) window.webContents.focus();
};
