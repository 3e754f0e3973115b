import { EventEmitter } from 'node:events';
import { cancellable } from '../cancellable.ts';
import { app } from './app.ts';
import { activatePage, closePage, openPage, setWindowBounds, type Page } from './browser.ts';
import { defaultSession, type Session } from './session.ts';
import { WebContents } from './webContents.ts';

type Options = {
  width?: number;
  height?: number;
  webPreferences?: { preload?: string; session?: Session };
};

export class BrowserWindow extends EventEmitter {
  static getAllWindows() {
    return [...app.openWindows] as BrowserWindow[];
  }

  static fromWebContents(page: WebContents) {
    return BrowserWindow.getAllWindows().find(window => window.webContents === page) ?? null;
  }

  readonly webContents: WebContents;
  #page: Promise<Page>;
  #isMinimized = false;

  constructor({ width, height, webPreferences: { preload, session = defaultSession } = {} }: Options) {
    super();
    this.#page = session.context().then(context => openPage({ width, height }, context));
    void this.#page.then(page => page.closed).then(() => this.destroy());
    this.webContents = new WebContents(this.#page, session, preload);
    this.webContents.once('did-finish-load', () => this.emit('ready-to-show'));
    this.webContents.on('close-request', () => this.close());
    this.webContents.on('visibility', (isHidden: boolean) => {
      this.#isMinimized = isHidden;
      // Before it can be seen again, the system would not let it grow.
      if (!isHidden) this.emit('restore');
    });
    app.openWindows.add(this);
    app.emit('web-contents-created', {}, this.webContents);
    app.emit('browser-window-created', {}, this);
  }

  loadURL(address: string) {
    return this.webContents.loadURL(address);
  }

  show() {
    this.restore();
    this.emit('show');
  }

  // The browser shows its windows from the start, and cannot show one without its taking the focus.
  showInactive() {}

  focus() {
    this.restore();
  }

  restore() {
    this.#isMinimized = false;
    this.#change(activatePage);
  }

  maximize() {
    this.#change(page => setWindowBounds(page, { windowState: 'maximized' }));
  }

  minimize() {
    this.#isMinimized = true;
    this.#change(page => setWindowBounds(page, { windowState: 'minimized' }));
  }

  /** As far out of sight as the browser can put a window that goes on working. */
  hide() {
    this.minimize();
  }

  isVisible() {
    return !this.isDestroyed();
  }

  isMinimized() {
    return this.#isMinimized;
  }

  // Only the browser itself fills the screen, and it can be minimised from there.
  isFullScreen() {
    return false;
  }

  isDestroyed() {
    return this.webContents.isDestroyed();
  }

  // The browser draws a title bar of its own.
  setTitleBarOverlay() {}

  flashFrame() {}

  close() {
    const event = cancellable({});
    this.emit('close', event);
    if (!event.defaultPrevented) this.destroy();
  }

  destroy() {
    if (this.isDestroyed()) return;
    this.webContents.markDestroyed();
    this.#change(closePage);
    this.emit('closed');
    app.windowClosed(this);
  }

  #change(change: (page: Page) => Promise<unknown>) {
    this.#page = this.#page.then(async page => {
      await change(page).catch(() => {});
      return page;
    });
  }
}
