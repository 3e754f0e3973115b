import { startChromium } from './chromium.ts';
import type { Session } from './connection.ts';

/** A page of the browser, in a window of its own. */
export type Page = { targetId: string; session: Session; closed: Promise<void> };

/** On a busy machine it takes its time to write down what its pages keep. */
const END_LIMIT_MS = 15_000;
const ATTACH = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true };

let browser: ReturnType<typeof startChromium> | null = null;
let isStartPageTaken = false;
const startPage = Promise.withResolvers<Page>();
/** Those who wait for a window, each taking the next one that opens. */
const askedForWindow: ((page: Page) => void)[] = [];
/** By the page that starts the download, and then by the download itself. */
const downloads = new Map<string, (file: string | null) => void>();
const popupHandlers = new Map<string, (popup: Page) => void>();

export const startBrowser = (program: string, profileFolder: string) => {
  browser = startChromium(program, profileFolder);
  const { session, openSession } = browser;
  const closings = new Map<string, () => void>();
  session.on('Target.detachedFromTarget', ({ sessionId }) => closings.get(sessionId)?.());
  session.on('Target.attachedToTarget', ({ sessionId, targetInfo, waitingForDebugger }) => {
    const closed = new Promise<void>(resolve => closings.set(sessionId, resolve));
    const page = { targetId: targetInfo.targetId, session: openSession(sessionId), closed };
    if (targetInfo.openerId) (popupHandlers.get(targetInfo.openerId) ?? letRun)(page);
    else if (waitingForDebugger) askedForWindow.shift()?.(page);
    else startPage.resolve(page);
  });
  session.on('Browser.downloadWillBegin', ({ frameId, guid }) => {
    const resolve = downloads.get(frameId);
    if (resolve) downloads.set(guid, resolve).delete(frameId);
  });
  session.on('Browser.downloadProgress', ({ guid, state, filePath }) => {
    if (state === 'inProgress') return;
    downloads.get(guid)?.(filePath ?? null);
    downloads.delete(guid);
  });
  void session.send('Target.setAutoAttach', { ...ATTACH, filter: [{ type: 'page' }] });
  void session.send('Browser.setDownloadBehavior', { behavior: 'default', eventsEnabled: true });
  return browser.ended;
};

/** Ends the browser and everything it shows, by force when it hangs. */
export const endBrowser = async () => {
  if (!browser) return;
  const { session, ended, kill } = browser;
  session.send('Browser.close').catch(() => {});
  const timer = setTimeout(kill, END_LIMIT_MS);
  await ended;
  clearTimeout(timer);
};

/** The browser starts with one window, which becomes the application's first. */
export const openPage = async (size: { width?: number; height?: number }, browserContextId?: string) => {
  if (!isStartPageTaken) {
    isStartPageTaken = true;
    return startPage.promise;
  }
  const opened = new Promise<Page>(resolve => askedForWindow.push(resolve));
  if (browserContextId) {
    const url = 'about:blank';
    void browser!.session.send('Target.createTarget', { url, newWindow: true, browserContextId });
  } else {
    browser!.openWindow();
  }
  const page = await opened;
  letRun(page);
  await setWindowBounds(page, size).catch(() => {});
  return page;
};

/** What its pages keep is in memory, and shared with no other pages. */
export const openContext = async () => {
  const { browserContextId } = await browser!.session.send('Target.createBrowserContext', {});
  return browserContextId;
};

/** A page that nobody sees, for what only a page can do. */
export const openHiddenPage = async () => {
  const { session, openSession } = browser!;
  const { targetId } = await session.send('Target.createTarget', {
    url: 'about:blank',
    hidden: true,
    background: true,
  });
  const { sessionId } = await session.send('Target.attachToTarget', { targetId, flatten: true });
  return { targetId, session: openSession(sessionId) };
};

/** Waits for the next download of a page, and answers where its user saved it, if at all. */
export const nextDownload = ({ targetId }: Pick<Page, 'targetId'>) =>
  new Promise<string | null>(resolve => downloads.set(targetId, resolve));

/** New pages wait until everything is in place for them. */
export const letRun = ({ session }: Page) => {
  session.send('Runtime.runIfWaitingForDebugger').catch(() => {});
};

/** Reports each window that a page or one of its frames asks for, with the address it is for. */
export const onPopup = async (opener: Page, handler: (address: string, popup: Page) => void) => {
  const addresses: string[] = [];
  const watch = async (session: Session) => {
    session.on('Page.windowOpen', ({ url }) => addresses.push(url));
    session.on('Target.attachedToTarget', ({ sessionId }) => void watch(browser!.openSession(sessionId)));
    await session.send('Page.enable');
    await session.send('Target.setAutoAttach', { ...ATTACH, filter: [{ type: 'iframe' }] });
    await session.send('Runtime.runIfWaitingForDebugger');
  };
  popupHandlers.set(opener.targetId, popup => handler(addresses.shift() ?? '', popup));
  await watch(opener.session);
};

export const closePage = ({ targetId }: Pick<Page, 'targetId'>) =>
  browser!.session.send('Target.closeTarget', { targetId }).catch(() => {});

/** Brings the page's window to the front, as it was before it was minimised. */
export const activatePage = ({ targetId }: Page) =>
  browser!.session.send('Target.activateTarget', { targetId });

type Bounds = { width?: number; height?: number; windowState?: 'normal' | 'minimized' | 'maximized' };

export const setWindowBounds = async ({ targetId }: Page, bounds: Bounds) => {
  const { windowId } = await browser!.session.send('Browser.getWindowForTarget', { targetId });
  await browser!.session.send('Browser.setWindowBounds', { windowId, bounds });
};

export const setPermission = (origin: string, name: string, isGranted: boolean, browserContextId?: string) =>
  browser!.session.send('Browser.setPermission', {
    origin,
    browserContextId,
    permission: { name },
    setting: isGranted ? 'granted' : 'denied',
  });
