import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';

const OPENERS: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

/** Asks the file manager that runs on this system. */
const REVEALERS: Partial<Record<NodeJS.Platform, (path: string) => string[]>> = {
  darwin: path => ['open', '-R', path],
  win32: path => ['explorer', `/select,${path}`],
  linux: path => [
    'dbus-send',
    '--print-reply',
    '--dest=org.freedesktop.FileManager1',
    '/org/freedesktop/FileManager1',
    'org.freedesktop.FileManager1.ShowItems',
    // A comma would begin the next address.
    `array:string:${pathToFileURL(path).href.replaceAll(',', '%2C')}`,
    'string:',
  ],
};

const start = ([program, ...args]: string[]) => spawn(program!, args, { stdio: 'ignore', detached: true });

export const shell = {
  openExternal: (address: string) =>
    new Promise<void>((resolve, reject) => {
      const child = start([...(OPENERS[process.platform] ?? ['xdg-open']), address]);
      child.on('spawn', resolve).on('error', reject).unref();
    }),

  /** Where no file manager selects the file, its folder opens. */
  showItemInFolder: (path: string) => {
    const openFolder = () => void shell.openExternal(dirname(path)).catch(() => {});
    const child = start(REVEALERS[process.platform]!(path));
    child.on('error', openFolder).on('exit', code => code && process.platform === 'linux' && openFolder());
  },
};

/** The browser has a context menu of its own, so the application is never asked for one. */
export const Menu = { buildFromTemplate: () => ({ popup: () => {} }) };
