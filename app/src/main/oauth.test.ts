// @vitest-environment node
import { once } from 'node:events';
import { createServer } from 'node:net';
import { afterEach, expect, test, vi } from 'vitest';
import { cancellable } from '../../../electron-stand-in/src/cancellable.ts';
import { startHost } from './testing/startHost.ts';

const SCREENS = 'morvela://app/index.html';
const CONSENT = 'https://accounts.example.com/consent';
const CALLBACK = 'http://127.0.0.1:42813/oauth/callback';

// The system lends the provider's port to any program that asks for one. So that no other can get in the way of the
// tests, the host listens at another port in them.
const OWN_PORT = 10_000 + (process.pid % 10_000);
vi.mock(import('./loopback.ts'), async importOriginal => {
  const loopback = await importOriginal();
  return { ...loopback, listen: port => loopback.listen(port === 42_813 ? OWN_PORT : port) };
});

afterEach(() => void vi.useRealTimers());

const start = async (browse: (address: string) => Promise<unknown> = () => Promise.resolve()) => {
  const { desktop } = await startHost({ answers: { 'shell.openExternal': browse } });
  return {
    desktop,
    openBrowser: (...args: unknown[]) => desktop.ask(SCREENS, 'oauth:open-browser', ...args),
    cancelBrowser: () => desktop.ask(SCREENS, 'oauth:cancel-browser'),
    openWindow: (...args: unknown[]) => desktop.ask(SCREENS, 'oauth:open-window', ...args),
  };
};

test.each([
  ['?code=a%2Fb&state=', 400, { success: false, error: 'Invalid sign-in response' }],
  ['?state=s', 400, { success: false, error: 'Invalid sign-in response' }],
  ['?error=access_denied&state=s', 400, { success: false, error: 'Sign-in was cancelled' }],
  ['?code=a%2fb&state=s', 200, { success: true, callbackUrl: `${CALLBACK}?code=a%2fb&state=s` }],
])('a browser that comes back with %s', async (query, status, result) => {
  const seen: number[] = [];
  const { openBrowser } = await start(async () => {
    for (const path of ['/favicon.ico', `/oauth/callback${query}`]) {
      seen.push((await fetch(`http://127.0.0.1:${OWN_PORT}${path}`)).status);
    }
  });
  expect(await openBrowser(CONSENT)).toEqual(result);
  await expect.poll(() => seen).toEqual([404, status]);
});

test('a second consent takes the place of the first, and ends when it is cancelled or forgotten', async () => {
  const { desktop, openBrowser, cancelBrowser } = await start();
  const opened = () => desktop.argsOf('shell.openExternal').length;
  const cancelled = { success: false, error: 'Sign-in was cancelled' };
  await cancelBrowser();
  const first = openBrowser(`${CONSENT}?1`);
  await expect.poll(opened).toBe(1);
  const [overtaken, last] = [openBrowser(`${CONSENT}?2`), openBrowser(`${CONSENT}?3`)];
  expect(await first).toEqual(cancelled);
  expect(await overtaken).toEqual(cancelled);
  await expect.poll(opened).toBe(2);
  await cancelBrowser();
  expect(await last).toEqual(cancelled);

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const forgotten = openBrowser(CONSENT);
  await vi.waitFor(() => expect(opened()).toBe(3));
  vi.advanceTimersByTime(300_000);
  expect(await forgotten).toEqual({ success: false, error: 'Sign-in timed out' });
});

test('a port that is taken is told, and no browser opens', async () => {
  const other = createServer().listen(OWN_PORT, '127.0.0.1');
  await once(other, 'listening');
  const { desktop, openBrowser } = await start();
  const error = 'Port 42813 is in use. Close the other app using it and try again.';
  expect(await openBrowser(CONSENT)).toEqual({ success: false, error });
  expect(desktop.argsOf('shell.openExternal')).toEqual([]);
  other.close();
});

test('only consent pages of the secure web open, and only for a redirect that can be recognised', async () => {
  const { desktop, openBrowser, openWindow } = await start();
  const waiting = openBrowser(CONSENT);
  const refusals = [
    [openBrowser(42), 'Invalid arguments'],
    [openBrowser('http://accounts.example.com/'), 'Invalid sign-in URL'],
    [openWindow('file:///etc/passwd', CALLBACK), 'Invalid sign-in URL'],
    [openWindow(CONSENT), 'Invalid arguments'],
    [openWindow(CONSENT, ''), 'Invalid arguments'],
  ] as const;
  for (const [answer, error] of refusals) expect(await answer).toEqual({ success: false, error });
  expect(desktop.windows).toHaveLength(1);
  await desktop.ask(SCREENS, 'oauth:cancel-browser');
  expect(await waiting).toEqual({ success: false, error: 'Sign-in was cancelled' });
});

const REDIRECT = 'https://api.example.com';
const FOUND = `${REDIRECT}/oauth/callback?code=1`;

test.each([
  ['will-navigate', [cancellable({ url: FOUND })]],
  ['will-redirect', [cancellable({ url: FOUND })]],
  ['did-navigate', [{}, FOUND]],
  ['did-fail-load', [{}, -102, 'ERR_CONNECTION_REFUSED', FOUND, false]],
])('the sign-in window catches the redirect at %s', async (event, args) => {
  const { desktop, openWindow } = await start();
  const result = openWindow(CONSENT, REDIRECT);
  const window = desktop.windows[1]!;
  expect(window.options).toMatchObject({ width: 520, height: 680, title: 'Sign in', show: false });
  expect(window.options.webPreferences).not.toHaveProperty('preload');
  window.webContents.emit('did-navigate', {}, 'https://api.example.com.evil.example/');
  expect(desktop.argsOf('window.destroy')).toHaveLength(0);
  window.webContents.emit(event, ...args);
  // What has not begun yet is stopped.
  expect(args[0]).not.toMatchObject({ defaultPrevented: false });
  expect(await result).toEqual({ success: true, callbackUrl: FOUND });
  expect(desktop.argsOf('window.destroy')).toHaveLength(1);
});

const failure = (code: string) => Promise.reject(Object.assign(new Error(`${code} loading`), { code }));

test('the sign-in window may be closed, may fail to load and may move on while it loads', async () => {
  const { desktop, openWindow } = await start();
  const closed = openWindow(CONSENT, REDIRECT);
  desktop.windows[1]!.emit('closed');
  expect(await closed).toEqual({ success: false, error: 'Window closed by user' });

  desktop.answers['window.loadURL'] = () => failure('ERR_NAME_NOT_RESOLVED');
  expect(await openWindow(CONSENT, REDIRECT)).toEqual({
    success: false,
    error: 'ERR_NAME_NOT_RESOLVED loading',
  });
  desktop.answers['window.loadURL'] = () => failure('ERR_ABORTED');
  const movedOn = openWindow(CONSENT, REDIRECT);
  await expect.poll(() => desktop.argsOf('window.show')).toHaveLength(1);
  desktop.windows[3]!.webContents.emit('did-navigate', {}, FOUND);
  expect(await movedOn).toEqual({ success: true, callbackUrl: FOUND });
});
