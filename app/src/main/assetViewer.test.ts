// @vitest-environment node
import { EventEmitter } from 'node:events';
import { setImmediate } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { assertHttpUrl } from './assetViewer.ts';
import { startHost } from './testing/startHost.ts';

const OWN_PAGE = 'morvela://app/index.html';
const INVOICE = 'https://files.example.com/invoice 7.pdf?signature=a%2Fb';

test('a document opens in a window of its own, without bridge and pop-ups', async () => {
  const { desktop } = await startHost();
  await desktop.ask(OWN_PAGE, 'assets:open-viewer', INVOICE);
  await desktop.ask(OWN_PAGE, 'assets:open-viewer', INVOICE);
  const [, viewer, second] = desktop.windows;
  expect(second).toBeDefined();
  expect(viewer!.options).toEqual({
    width: 900,
    height: 1000,
    autoHideMenuBar: true,
    webPreferences: { sandbox: true, contextIsolation: true, plugins: true },
  });
  expect(desktop.argsOf('window.loadURL').at(-1)).toEqual([INVOICE]);
  const [decide] = desktop.argsOf('page.setWindowOpenHandler').at(-1) as [() => unknown];
  expect(decide()).toEqual({ action: 'deny' });
});

test.each([
  { code: 'ERR_INTERNET_DISCONNECTED', isTold: true },
  { code: 'ERR_ABORTED', isTold: false },
])('a viewer that fails with $code says so: $isTold', async ({ code, isTold }) => {
  const { desktop } = await startHost();
  desktop.answers['window.loadURL'] = () => Promise.reject(Object.assign(new Error('failed'), { code }));
  await desktop.ask(OWN_PAGE, 'assets:open-viewer', INVOICE);
  await setImmediate();
  const [, , [told] = []] = desktop.argsOf('window.loadURL');
  expect(decodeURIComponent(String(told)).includes('This document could not be loaded')).toBe(isTold);
});

test.each([
  { shown: '', closed: 1 },
  { shown: 'https://files.example.com/index', closed: 0 },
])('a window that shows "$shown" closes after a download: $closed', async ({ shown, closed }) => {
  const { desktop, session } = await startHost({ answers: { 'page.getURL': shown } });
  await desktop.ask(OWN_PAGE, 'assets:open-viewer', INVOICE);
  const download = new EventEmitter();
  session.defaultSession.emit('will-download', {}, download, desktop.windows[1]!.webContents);
  expect(desktop.argsOf('window.close')).toHaveLength(0);
  download.emit('done');
  expect(desktop.argsOf('window.close')).toHaveLength(closed);
});

test('a download belongs to the page that asks', async () => {
  const { desktop } = await startHost();
  await desktop.ask(OWN_PAGE, 'assets:download-file', INVOICE);
  expect(desktop.argsOf('page.downloadURL')).toEqual([[INVOICE]]);
});

test.each([
  { url: '', problem: 'a non-empty URL string is required' },
  { url: 7, problem: 'a non-empty URL string is required' },
  { url: 'invoice.pdf', problem: 'invalid URL' },
  { url: 'file:///etc/passwd', problem: 'only http(s) URLs are allowed' },
  { url: 'data:text/html,x', problem: 'only http(s) URLs are allowed' },
  { url: 'morvela://app/index.html', problem: 'only http(s) URLs are allowed' },
])('$url is refused: $problem', ({ url, problem }) => {
  expect(() => assertHttpUrl(url, 'openViewer')).toThrow(`openViewer: ${problem}`);
});
