import { join } from 'node:path';
import { flipFuses, FuseV1Options, FuseVersion, type FuseV1Config } from '@electron/fuses';
import type { AfterPackContext } from 'electron-builder';

/** Every switch that the desktop runtime has: one that a new version adds fails the packaging until it stands here. */
export const fuses: FuseV1Config = {
  version: FuseVersion.V1,
  strictlyRequireAllFuses: true,
  // Whoever can start the application could otherwise have it run their own script.
  [FuseV1Options.RunAsNode]: false,
  [FuseV1Options.EnableNodeOptionsEnvironmentVariable]: false,
  [FuseV1Options.EnableNodeCliInspectArguments]: false,
  // Only the code that was packaged runs. Linux cannot check this.
  [FuseV1Options.OnlyLoadAppFromAsar]: true,
  [FuseV1Options.EnableEmbeddedAsarIntegrityValidation]: true,
  [FuseV1Options.EnableCookieEncryption]: true,
  // The screens come from a scheme of their own.
  [FuseV1Options.GrantFileProtocolExtraPrivileges]: false,
  [FuseV1Options.LoadBrowserProcessSpecificV8Snapshot]: false,
  [FuseV1Options.WasmTrapHandlers]: true,
};

const PROGRAMS: Record<string, string> = { linux: 'morvela', win32: 'Morvela.exe', darwin: 'Morvela.app' };

export const setFuses = async ({ appOutDir, electronPlatformName }: AfterPackContext) => {
  await flipFuses(join(appOutDir, PROGRAMS[electronPlatformName]!), fuses);
};
