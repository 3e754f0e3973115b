import { app, Menu, nativeImage, Tray } from 'electron';
import { openMainWindow } from './mainWindow.ts';

const APP_NAME = 'Morvela';

let tray: Tray | null = null;

export const trayTooltip = (unread: number) => (unread > 0 ? `${APP_NAME} – ${unread} unread` : APP_NAME);

export const setTrayUnread = (unread: number) => tray?.setToolTip(trayTooltip(unread));

/** The way back to a hidden window, and out of the application. On macOS the dock is both. */
export const createAppTray = (iconPath: string) => {
  if (process.platform === 'darwin' || tray) return;
  const size = process.platform === 'win32' ? 16 : 22;
  tray = new Tray(nativeImage.createFromPath(iconPath).resize({ width: size, height: size }));
  tray.setContextMenu(
    Menu.buildFromTemplate([
      { label: `Open ${APP_NAME}`, click: openMainWindow },
      { type: 'separator' },
      { label: `Quit ${APP_NAME}`, click: () => app.quit() },
    ]),
  );
  tray.on('click', openMainWindow);
  setTrayUnread(0);
};
