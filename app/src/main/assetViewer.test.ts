// @vitest-environment node
import { expect, test } from 'vitest';
import { assertHttpUrl } from './assetViewer.ts';
import { startHost } from './testing/startHost.ts';

const OWN_PAGE = 'morvela://app/index.html';
const INVOICE = 'https://files.example.com/invoice 7.pdf?signature=a%2Fb';

test('a document opens in a window of its own, without bridge and pop-ups', async () => {
  const { desktop } = await startHost();
  desktop.answers['window.loadURL'] = () => Promise.reject(new Error('offline'));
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
