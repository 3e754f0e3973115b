import { electronApp } from '@electron-toolkit/utils';
import { app, clipboard, protocol } from 'electron';
import { isDevelopmentRun } from '../shared/buildSettings.ts';
import { registerActivityIpc } from './activitySampler.ts';
import { APP_SCHEME } from './appOrigin.ts';
import { registerAppSignals } from './appSignals.ts';
import { registerAssetViewerIpc } from './assetViewer.ts';
import { registerAuthIpc } from './authIpc.ts';
import { initAutoUpdates } from './autoUpdates.ts';
import { answerWithoutUpdates } from './developmentUpdates.ts';
import { initMainSentry } from './errorReporting.ts';
import { launchedHidden } from './hiddenStart.ts';
import { letClose, markQuitting } from './hideOnClose.ts';
import { answer } from './ipc.ts';
import { registerLoginItemIpc } from './loginItem.ts';
import { createWindow, openMainWindow } from './mainWindow.ts';
import { registerNotificationIpc } from './notifications.ts';
import { registerOAuthIpc } from './oauthIpc.ts';
import { icon } from './paths.ts';
import { limitPermissions } from './permissions.ts';
import { consumeSilentRelaunchMarker, previousVersionEnded } from './relaunch.ts';
import { registerRendererProtocol } from './rendererProtocol.ts';
import { registerFsIpc } from './savedFiles.ts';
import { registerTitleBarOverlayIpc } from './titleBarOverlay.ts';
import { createAppTray } from './tray.ts';
import { registerWindowControlIpc } from './windowControl.ts';
import { ensureWindowsSandboxAccess } from './windowsSandboxAccess.ts';
import { APP_USER_MODEL_ID, ensureWindowsToastIdentity } from './windowsToastIdentity.ts';
import { keepRefreshForPage } from './windowShortcuts.ts';

const registrars = [
  registerAuthIpc,
  registerAssetViewerIpc,
  registerOAuthIpc,
  registerRendererProtocol,
  registerFsIpc,
  registerActivityIpc,
  registerNotificationIpc,
  registerWindowControlIpc,
  registerLoginItemIpc,
  registerAppSignals,
  registerTitleBarOverlayIpc,
  () => answer('app:get-version', () => app.getVersion()),
  () =>
    answer('clipboard:write-text', (_page, text) =>
      clipboard.writeText(typeof text === 'string' ? text : ''),
    ),
];

app.on('before-quit', markQuitting);
await initMainSentry();
ensureWindowsSandboxAccess();
protocol.registerSchemesAsPrivileged([
  {
    scheme: APP_SCHEME,
    privileges: { standard: true, secure: true, supportFetchAPI: true, codeCache: true },
  },
]);

await previousVersionEnded();
// Developers may run several at once.
if (isDevelopmentRun || app.requestSingleInstanceLock()) {
  app.on('second-instance', openMainWindow);
  app.on('ready', start);
} else {
  app.quit();
}

app.on('window-all-closed', () => {
  if (process.platform !== 'darwin') app.quit();
});

function start() {
  electronApp.setAppUserModelId(APP_USER_MODEL_ID);
  ensureWindowsToastIdentity(icon);
  app.on('browser-window-created', (_event, { webContents }) => {
    keepRefreshForPage(webContents);
    letClose(webContents);
  });
  for (const register of registrars) register();

  const followsSilentUpdate = consumeSilentRelaunchMarker();
  const window = createWindow(followsSilentUpdate || launchedHidden());
  createAppTray(icon);
  limitPermissions(window.webContents.session);
  if (isDevelopmentRun) answerWithoutUpdates();
  else initAutoUpdates();

  app.on('activate', openMainWindow);
}
