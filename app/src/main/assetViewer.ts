import { BrowserWindow, session, type WebContents } from 'electron';
import { ASSET_CHANNELS } from '../shared/hostChannels.ts';
import { answer } from './ipc.ts';

/** Gives back the web address that a page sent; `label` tells its developer which call was wrong. */
export const assertHttpUrl = (url: unknown, label: string) => {
  if (typeof url !== 'string' || !url) throw new Error(`${label}: a non-empty URL string is required`);
  const parsed = URL.parse(url);
  if (!parsed) throw new Error(`${label}: invalid URL`);
  if (parsed.protocol !== 'https:' && parsed.protocol !== 'http:') {
    throw new Error(`${label}: only http(s) URLs are allowed`);
  }
  return url;
};

/** The desktop runtime itself would leave the window blank. */
const FAILURE_PAGE = `data:text/html;charset=utf-8,${encodeURIComponent(`<!doctype html><title>Morvela</title>
<p style="margin: 30vh 2rem; font: 1rem system-ui; text-align: center">
This document could not be loaded. Close this window and open it again.`)}`;

/** Opens a document in a window of its own, which knows nothing of the application. */
const openAssetViewer = (url: string) => {
  const viewer = new BrowserWindow({
    width: 900,
    height: 1000,
    autoHideMenuBar: true,
    // Without plugins, a PDF file would be downloaded instead of shown.
    webPreferences: { sandbox: true, contextIsolation: true, plugins: true },
  });
  viewer.webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
  void load(viewer, url);
};

const load = async (viewer: BrowserWindow, url: string) => {
  try {
    await viewer.loadURL(url);
  } catch (error) {
    // A document that is downloaded instead, or leads to another, has not failed.
    const hasFailed = (error as NodeJS.ErrnoException).code !== 'ERR_ABORTED';
    if (hasFailed && url !== FAILURE_PAGE && !viewer.isDestroyed()) await load(viewer, FAILURE_PAGE);
  }
};

/** A document that no window can show is saved instead, and the one that was opened for it stays empty. */
const closeEmptyWindow = (page: WebContents) => {
  if (!page.isDestroyed() && !page.getURL()) BrowserWindow.fromWebContents(page)?.close();
};

export const registerAssetViewerIpc = () => {
  session.defaultSession.on('will-download', (_event, download, page) => {
    download.once('done', () => closeEmptyWindow(page));
  });
  answer(ASSET_CHANNELS.openViewer, (_page, url) => openAssetViewer(assertHttpUrl(url, 'openViewer')));
  answer(ASSET_CHANNELS.downloadFile, (page, url) => page.downloadURL(assertHttpUrl(url, 'downloadFile')));
};
