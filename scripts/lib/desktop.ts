import { existsSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { findBrowser, installSystemPackages } from './browser.ts';
import { root } from './build.ts';
import { run } from './processes.ts';

/** The program that opens the application's window here, and what to start it with. */
export type Desktop = { program: string; args: string[] };

const STAND_IN = join(root, 'electron-stand-in', 'src', 'run.ts');

export const isStandIn = (file: string) => file === STAND_IN;

/** Electron, or else the stand-in in the windows of an installed browser. */
export const findDesktop = async (): Promise<Desktop | null> => {
  const electron =
    process.env.MORVELA_RUNTIME === 'stand-in' ? null : (findElectron() ?? (await fetchElectron()));
  if (electron) return { program: electron, args: [join(root, 'app')] };
  if (!findBrowser()) await installSystemPackages(['chromium']);
  return findBrowser() ? { program: process.execPath, args: [STAND_IN] } : null;
};

const electronFolder = () =>
  dirname(createRequire(join(root, 'app', 'package.json')).resolve('electron/package.json'));

const findElectron = () => {
  const places: Partial<Record<NodeJS.Platform, string>> = {
    darwin: 'Electron.app/Contents/MacOS/Electron',
    win32: 'electron.exe',
  };
  const program = join(electronFolder(), 'dist', places[process.platform] ?? 'electron');
  return existsSync(program) ? program : null;
};

/** Electron's program is not in its package: it is fetched once, where its place can be reached. */
const fetchElectron = async () => {
  if (!(await canReach('https://github.com'))) return null;
  console.log('Fetching the desktop runtime (once) …');
  await run(process.execPath, [join(electronFolder(), 'install.js')], { stdio: 'ignore', timeout: 300_000 });
  return findElectron();
};

const canReach = async (address: string) => {
  try {
    await fetch(address, { method: 'HEAD', signal: AbortSignal.timeout(3000) });
    return true;
  } catch {
    return false;
  }
};
