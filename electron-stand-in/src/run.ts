#!/usr/bin/env node
import { registerHooks } from 'node:module';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { app } from './browser/app.ts';
import { endBrowser, startBrowser } from './browser/browser.ts';
import { findChromium } from './browser/chromium.ts';
import { findRunning, listenForStarts } from './singleInstance.ts';

const EXIT_NO_DISPLAY = 3;
const EXIT_NO_BROWSER = 4;

const packageFolder = process.env.MORVELA_PACKAGE;
const applicationFolder = packageFolder
  ? join(packageFolder, 'app')
  : join(import.meta.dirname, '..', '..', 'app');
const host = resolve(applicationFolder, process.env.MORVELA_OUT ?? 'out', 'main', 'index.js');

const giveUp = (reason: string, exitCode: number): never => {
  console.error(reason);
  process.exit(exitCode);
};

const quit = () => {
  app.emit('quit', {}, 0);
  process.exit();
};

const hasDisplay = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
if (!hasDisplay) giveUp('There is no display here, so no window can open.', EXIT_NO_DISPLAY);
const chromium =
  findChromium() ??
  giveUp('No window can open: install Chromium, or name it in MORVELA_CHROMIUM.', EXIT_NO_BROWSER);

app.prepare(applicationFolder, packageFolder !== undefined);
// What the application's libraries look for.
Object.assign(process, { resourcesPath: packageFolder ?? join(applicationFolder, 'resources') });
Object.defineProperty(process.versions, 'electron', { value: '45.8.3' });
const dataFolder = app.getPath('userData');
const found = await findRunning(dataFolder);
/** The one that was found may end while this one starts. */
const findOther = () => (found?.hasEnded() ? null : found);
app.requestSingleInstanceLock = () => {
  const other = findOther();
  if (other) other.wake();
  else listenForStarts(dataFolder, () => app.emit('second-instance', {}));
  return other === null;
};

const electron = new URL('./browser/electron.ts', import.meta.url).href;
registerHooks({
  resolve: (specifier, context, next) =>
    specifier === 'electron'
      ? { url: electron, format: 'module', shortCircuit: true }
      : next(specifier, context),
});
await import(pathToFileURL(host).href);

if (!app.isQuitting) {
  // Applications that run side by side, as in development, cannot share the browser's data.
  const profile = join(dataFolder, findOther() ? `browser-${process.pid}` : 'browser');
  const browserEnded = startBrowser(chromium, profile);
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => app.quit());
  app.start(() => void endBrowser().then(quit));
  const problem = await browserEnded;
  // One that had to be killed while the application quits is none.
  if (problem && !app.isQuitting) giveUp(problem, EXIT_NO_BROWSER);
}
