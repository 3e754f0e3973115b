import { accessSync, constants, existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { run } from './processes.ts';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'microsoft-edge'];
const USUAL_PLACES = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe',
];

/** The browser that MORVELA_CHROMIUM names, else the first one on PATH or in its usual place. */
export const findBrowser = () => {
  if (process.env.MORVELA_CHROMIUM) return process.env.MORVELA_CHROMIUM;
  return findProgram(NAMES) ?? USUAL_PLACES.find(existsSync);
};

export const findProgram = (names: string[]) =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap(folder => names.map(name => join(folder, name)))
    .find(isExecutable);

const isExecutable = (file: string) => {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
};

/** Installs packages of the system where this process may: on Debian and its relatives, as root. */
export const installSystemPackages = async (packages: string[]) => {
  if (process.getuid?.() !== 0 || !findProgram(['apt-get'])) return false;
  console.log(`Installing ${packages.join(', ')} …`);
  const quiet = { stdio: 'ignore', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } } as const;
  const install = () => run('apt-get', ['install', '-y', '--no-install-recommends', ...packages], quiet);
  if ((await install()) === 0) return true;
  await run('apt-get', ['update'], quiet);
  return (await install()) === 0;
};
