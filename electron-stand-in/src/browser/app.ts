import { EventEmitter, once } from 'node:events';
import { mkdirSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

type Manifest = { name: string; productName?: string; version: string };
type Window = { close: () => void };

const settingsFolder = () => {
  if (process.platform === 'win32') return process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming');
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  return process.env.XDG_CONFIG_HOME ?? join(homedir(), '.config');
};

class App extends EventEmitter {
  isPackaged = false;
  readonly openWindows = new Set<Window>();
  readonly commandLine = { appendSwitch: () => {} };
  #folder = '';
  #manifest: Manifest = { name: '', version: '' };
  #end = () => {};
  #ready = once(this, 'ready');
  #isQuitting = false;

  /** Tells which application this is. */
  prepare(folder: string, isPackaged: boolean) {
    this.isPackaged = isPackaged;
    this.#folder = folder;
    this.#manifest = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')) as Manifest;
    mkdirSync(this.getPath('userData'), { recursive: true, mode: 0o700 });
  }

  /** Lets the application open its windows; `end` closes the browser behind them. */
  start(end: () => void) {
    this.#end = end;
    this.emit('ready', {});
  }

  whenReady() {
    return this.#ready;
  }

  get name() {
    return this.#manifest.productName ?? this.#manifest.name;
  }

  getName() {
    return this.name;
  }

  getAppPath() {
    return this.#folder;
  }

  getAppMetrics() {
    return [];
  }

  getVersion() {
    return this.#manifest.version;
  }

  getPath(name: 'appData' | 'userData' | 'exe') {
    if (name === 'exe') return process.execPath;
    return name === 'appData' ? settingsFolder() : join(settingsFolder(), this.name);
  }

  get isQuitting() {
    return this.#isQuitting;
  }

  /** The program that runs the application knows whether it is the first. */
  requestSingleInstanceLock = () => true;

  setAppUserModelId() {}

  setBadgeCount() {}

  focus() {}

  getLoginItemSettings() {
    return { openAtLogin: false, wasOpenedAtLogin: false };
  }

  quit() {
    if (this.#isQuitting) return;
    this.#isQuitting = true;
    this.emit('before-quit', {});
    for (const window of this.openWindows) window.close();
    // A window may refuse to close.
    this.#isQuitting = this.openWindows.size === 0;
    if (this.#isQuitting) this.#end();
  }

  windowClosed(window: Window) {
    this.openWindows.delete(window);
    if (this.openWindows.size > 0 || this.#isQuitting) return;
    if (!this.emit('window-all-closed')) this.quit();
  }
}

export const app = new App();
