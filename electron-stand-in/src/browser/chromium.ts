import { spawn } from 'node:child_process';
import { accessSync, constants, existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import type { Duplex } from 'node:stream';
import { connect } from './connection.ts';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'microsoft-edge'];

/** The browser that MORVELA_CHROMIUM names, else the first one on PATH. */
export const findChromium = () =>
  process.env.MORVELA_CHROMIUM ??
  (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap(folder => NAMES.map(name => join(folder, process.platform === 'win32' ? `${name}.exe` : name)))
    .find(isExecutable);

const isExecutable = (file: string) => {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
};

/** An application window, without address bar or tabs. Its page is loaded once the bridge is in place. */
const windowOptions = (profileFolder: string, firstPage: string) => [
  `--user-data-dir=${profileFolder}`,
  `--app=data:text/html,${firstPage}`,
  // Chromium refuses to run its sandbox as root.
  ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
];

/** For tests, which need a microphone that says something, and perhaps have no network. */
const testOptions = (port: string) => [
  `--remote-debugging-port=${port}`,
  '--use-fake-device-for-media-stream',
  '--allow-loopback-in-peer-connection',
];

const browserOptions = () => [
  '--remote-debugging-pipe',
  ...(process.env.MORVELA_DEBUG_PORT ? testOptions(process.env.MORVELA_DEBUG_PORT) : []),
  '--no-first-run',
  '--no-default-browser-check',
  '--hide-crash-restore-bubble',
  '--password-store=basic',
  '--autoplay-policy=no-user-gesture-required',
  '--disable-background-timer-throttling',
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
];

/** Like the desktop runtime, the browser asks where to save a file, and offers no services of its own. */
const PREFERENCES = {
  download: { prompt_for_download: true },
  credentials_enable_service: false,
  translate: { enabled: false },
};

const prepareProfile = (profileFolder: string) => {
  const file = join(profileFolder, 'Default', 'Preferences');
  if (existsSync(file)) return;
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  writeFileSync(file, JSON.stringify(PREFERENCES));
};

export const startChromium = (program: string, profileFolder: string) => {
  prepareProfile(profileFolder);
  const args = [...windowOptions(profileFolder, '<title>Morvela</title>'), ...browserOptions()];
  const child = spawn(program, args, { stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'] });
  let complaints = '';
  child.stderr!.setEncoding('utf8').on('data', (text: string) => {
    complaints = (complaints + text).slice(-2000);
  });
  /** Tells what went wrong, when something did. */
  const ended = new Promise<string | null>(resolve => {
    child.on('exit', code => resolve(code === 0 ? null : `${program} ended unexpectedly.\n${complaints}`));
    child.on('error', error => resolve(`Could not start ${program}: ${error.message}`));
  });
  const [, , , toBrowser, fromBrowser] = child.stdio as unknown as Duplex[];
  const openSession = connect(toBrowser!, fromBrowser!);
  return {
    session: openSession(),
    openSession,
    /** A second start leaves its window to the browser that runs. */
    openWindow: () => {
      // A window that begins with a page of its own does not take over the size of the main one.
      spawn(program, windowOptions(profileFolder, '<title>Morvela</title><p>'), { stdio: 'ignore' }).on(
        'error',
        () => {},
      );
    },
    ended,
    kill: () => child.kill('SIGKILL'),
  };
};
