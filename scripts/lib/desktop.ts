import { existsSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { findBrowser, installSystemPackages } from './browser.ts';
import { root } from './build.ts';
import { run } from './processes.ts';

/** What opens the application's window here: Electron itself, or the stand-in on an installed browser. */
export type Desktop = { command: string; args: string[] };

export const findDesktop = async (): Promise<Desktop | null> => {
  const electron = await findElectron();
  if (electron) return { command: electron, args: [join(root, 'app')] };
  if (!findBrowser()) await installSystemPackages(['chromium']);
  if (!findBrowser()) return null;
  return { command: process.execPath, args: [join(root, 'shell', 'src', 'run.ts')] };
};

const electronPackage = () =>
  dirname(createRequire(join(root, 'app', 'package.json')).resolve('electron/package.json'));

/** Electron's program is not part of its package: it is fetched once, where the internet can be reached. */
const findElectron = async () => {
  const folder = electronPackage();
  const program = () => {
    const names = { darwin: 'Electron.app/Contents/MacOS/Electron', win32: 'electron.exe' } as Partial<
      Record<NodeJS.Platform, string>
    >;
    const file = join(folder, 'dist', names[process.platform] ?? 'electron');
    return existsSync(file) ? file : null;
  };
  if (program() || process.env.MORVELA_RUNTIME === 'shell')
    return process.env.MORVELA_RUNTIME === 'shell' ? null : program();
  if (!(await canReach('https://github.com'))) return null;
  console.log('Fetching the desktop runtime (once) …');
  await run(process.execPath, [join(folder, 'install.js')], { stdio: 'ignore', timeout: 300_000 });
  return program();
};

const canReach = async (address: string) => {
  try {
    await fetch(address, { method: 'HEAD', signal: AbortSignal.timeout(3000) });
    return true;
  } catch {
    return false;
  }
};
