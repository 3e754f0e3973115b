import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import { cancellable } from '../cancellable.ts';
import { closePage, letRun, nextDownload, onPopup, type Page } from './browser.ts';
import { download } from './downloads.ts';
import { ipcMain } from './ipcMain.ts';
import { pageScript, readPageMessage, hostMessage, TO_HOST, type HostMessage } from './pageScript.ts';
import { answerRequests, fromBrowserAddress, toBrowserAddress } from './protocol.ts';
import type { Session } from './session.ts';

type Frame = { url: string; unreachableUrl?: string; parentId?: string };
type WindowOpenHandler = (details: { url: string }) => { action: 'allow' | 'deny' };

/** Emits, besides the runtime's own events, `close-request` and `visibility` for its window. */
export class WebContents extends EventEmitter {
  static #count = 0;
  readonly session: Session;
  readonly mainFrame = { url: '' };
  readonly id = ++WebContents.#count;
  /** With the page's own debugging protocol, the host finds out where a page hangs. */
  readonly debugger = Object.assign(new EventEmitter(), {
    attach: () => void this.#page.then(page => this.#watchDebugger(page)),
    sendCommand: async (method: 'Debugger.enable') => (await this.#page).session.send(method),
  });
  #page: Promise<Page>;
  #isDestroyed = false;
  #decideWindow: WindowOpenHandler = () => ({ action: 'allow' });

  constructor(page: Promise<Page>, session: Session, preload?: string) {
    super();
    this.session = session;
    this.#page = page.then(async page => {
      await this.#connect(page, preload && readFileSync(preload, 'utf8'));
      return page;
    });
  }

  async loadURL(address: string) {
    const page = await this.#page;
    await this.session.decidePermissions(this, address);
    const saved = nextDownload(page);
    const url = toBrowserAddress(address);
    const { errorText, isDownload } = await page.session.send('Page.navigate', { url });
    if (isDownload) this.session.tellOfDownload(this, saved);
    if (!errorText) return;
    const code = errorText.replace('net::', '');
    throw Object.assign(new Error(`${code} loading '${address}'`), { code });
  }

  getURL() {
    return this.mainFrame.url;
  }

  reload() {
    void this.#page.then(({ session }) => session.send('Page.reload').catch(() => {}));
  }

  send(channel: string, ...args: unknown[]) {
    this.#tell({ type: 'message', channel, args });
  }

  /** Runs an expression in the page, as if its user had just clicked. */
  run(expression: string) {
    void this.#page.then(({ session }) =>
      session.send('Runtime.evaluate', { expression, userGesture: true }).catch(() => {}),
    );
  }

  downloadURL(address: string) {
    download(address).catch((error: Error) => console.error('Could not download a file:', error.message));
  }

  setWindowOpenHandler(handler: WindowOpenHandler) {
    this.#decideWindow = handler;
  }

  isDestroyed() {
    return this.#isDestroyed;
  }

  markDestroyed() {
    this.#isDestroyed = true;
  }

  // The browser gives the page the keyboard with its window, and has no menu whose shortcuts could interfere.
  focus() {}
  setIgnoreMenuShortcuts() {}

  async #connect(page: Page, bridgeSource = '') {
    const { session } = page;
    session.on('Runtime.bindingCalled', ({ payload }) => this.#take(payload));
    session.on('Page.frameNavigated', ({ frame }) => this.#noticeNavigation(frame));
    session.on('Inspector.targetCrashed', () => this.emit('render-process-gone', {}, { reason: 'crashed' }));
    session.on('Page.domContentEventFired', () => this.emit('dom-ready'));
    session.on('Page.loadEventFired', () => {
      // The browser asks nothing before it closes a page that nobody has used.
      this.run('0');
      this.emit('did-finish-load');
    });
    this.#decideLeaving(page);
    await onPopup(page, (address, popup) => this.#decidePopup(address, popup));
    await session.send('Runtime.enable');
    await answerRequests(session, ({ address, frameId, isRedirect }) => {
      const event = cancellable({
        url: address,
        isMainFrame: frameId === page.targetId,
        isSameDocument: false,
      });
      this.emit(isRedirect ? 'will-redirect' : 'did-start-navigation', event);
      return !event.defaultPrevented && !this.#isDestroyed;
    });
    await session.send('Runtime.addBinding', { name: TO_HOST });
    await session.send('Page.addScriptToEvaluateOnNewDocument', { source: pageScript(bridgeSource) });
  }

  #noticeNavigation({ url, unreachableUrl, parentId }: Frame) {
    const isMainFrame = !parentId;
    if (isMainFrame) this.mainFrame.url = fromBrowserAddress(url);
    if (unreachableUrl) this.emit('did-fail-load', {}, -2, 'ERR_FAILED', unreachableUrl, isMainFrame);
    else if (isMainFrame) this.emit('did-navigate', {}, this.mainFrame.url);
  }

  /** The browser asks before it leaves a page, whatever the reason; no navigation means a closing window. */
  #decideLeaving({ session, targetId }: Page) {
    let destination: string | null = null;
    const leavesFor = ({ frameId, url }: { frameId: string; url: string }) => {
      if (frameId === targetId) destination = fromBrowserAddress(url);
    };
    const stays = ({ frameId }: { frameId: string }) => {
      if (frameId === targetId) destination = null;
    };
    session.on('Page.frameRequestedNavigation', leavesFor);
    session.on('Page.frameStartedNavigating', leavesFor);
    session.on('Page.frameStoppedLoading', stays);
    session.on('Page.frameClearedScheduledNavigation', stays);

    session.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type !== 'beforeunload') return;
      const event = cancellable({ url: destination ?? '' });
      if (destination === null) event.preventDefault();
      else this.emit('will-navigate', event);
      const accept = !event.defaultPrevented;
      void session.send('Page.handleJavaScriptDialog', { accept }).catch(() => {});
      if (destination === null) this.emit('close-request');
      destination = null;
    });
  }

  #watchDebugger({ session }: Page) {
    for (const method of ['Debugger.scriptParsed', 'Debugger.paused'] as const) {
      session.on(method, (params: object) => this.debugger.emit('message', {}, method, params));
    }
  }

  #decidePopup(address: string, popup: Page) {
    const { action } = this.#decideWindow({ url: fromBrowserAddress(address) });
    if (action === 'allow') letRun(popup);
    else void closePage(popup);
  }

  #take(payload: string) {
    const message = readPageMessage(payload);
    const event = { sender: this, senderFrame: { url: this.mainFrame.url } };
    if (message.type === 'visibility') this.emit('visibility', message.isHidden);
    else if (message.type === 'message') ipcMain.emit(message.channel, event, ...message.args);
    else {
      const { id, channel, args } = message;
      ipcMain.answer(event, channel, args).then(
        value => this.#tell({ type: 'answer', id, value }),
        (error: Error) => this.#tell({ type: 'answer', id, error: error.message }),
      );
    }
  }

  #tell(message: HostMessage) {
    this.run(hostMessage(message));
  }
}
