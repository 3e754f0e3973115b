import { execFile } from 'node:child_process';
import { app } from 'electron';
import { captureMainError } from './errorReporting.ts';
import { windowsTool } from './windowsTool.ts';

export const APP_USER_MODEL_ID = 'com.morvela.app';
const APP_DISPLAY_NAME = 'Morvela';
const REGISTRY_KEY = `HKCU\\Software\\Classes\\AppUserModelId\\${APP_USER_MODEL_ID}`;

/** Gives the system's notifications the application's name and picture. */
export const ensureWindowsToastIdentity = (iconPath: string) => {
  if (process.platform !== 'win32' || !app.isPackaged) return;
  for (const [name, data] of Object.entries({ DisplayName: APP_DISPLAY_NAME, IconUri: iconPath })) {
    const args = ['add', REGISTRY_KEY, '/v', name, '/t', 'REG_SZ', '/d', data, '/f'];
    execFile(windowsTool('reg.exe'), args, { timeout: 10_000, windowsHide: true }, error => {
      if (!error) return;
      console.error(`[toast-identity] could not register ${name}:`, error);
      captureMainError(error, { source: 'windows-toast-identity', value: name });
    });
  }
};
