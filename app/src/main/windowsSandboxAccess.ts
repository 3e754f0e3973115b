import { execFileSync } from 'node:child_process';
import { existsSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { app } from 'electron';
import { captureMainError } from './errorReporting.ts';
import { windowsTool } from './windowsTool.ts';

const RESTRICTED_APP_PACKAGES_SID = 'S-1-15-2-2';

/**
 * Lets the browser's sandboxed processes read the install folder. It has to be done before the first of them
 * starts, so it holds the start up, once for each installed version.
 */
export const ensureWindowsSandboxAccess = () => {
  if (process.platform !== 'win32' || !app.isPackaged) return;
  const marker = join(app.getPath('userData'), `sandbox-acl-${app.getVersion()}.done`);
  if (existsSync(marker)) return;
  const installDir = dirname(app.getPath('exe'));
  const grant = `*${RESTRICTED_APP_PACKAGES_SID}:(OI)(CI)(RX)`;
  try {
    execFileSync(windowsTool('icacls.exe'), [installDir, '/grant', grant, '/C', '/Q'], {
      timeout: 15_000,
      windowsHide: true,
    });
    writeFileSync(marker, new Date().toISOString());
  } catch (error) {
    console.error('[sandbox-acl] could not grant install folder access:', error);
    captureMainError(error, { source: 'windows-sandbox-acl', installDir });
  }
};
