// @vitest-environment node
import { expect, test, vi } from 'vitest';
import { cancellable } from '../../../electron-stand-in/src/cancellable.ts';
import { startHost } from './testing/startHost.ts';

/** What was done to the windows, without the questions about them. */
const windowCalls = (desktop: Awaited<ReturnType<typeof startHost>>['desktop']) =>
  desktop.calls.map(({ name }) => name).filter(name => /^window\.(?!loadURL|is[A-Z])/.test(name));

test.each(['win32', 'darwin', 'linux'] as const)(
  'on %s the window opens maximised at its first paint',
  async platform => {
    const { desktop } = await startHost({ platform });
    expect(desktop.argsOf('window.loadURL')).toEqual([['morvela://app/index.html']]);
    expect(windowCalls(desktop)).toEqual([]);
    desktop.windows[0]!.emit('ready-to-show');
    expect(windowCalls(desktop)).toEqual(['window.maximize', 'window.show']);
  },
);

test.each([
  { platform: 'win32', args: ['--hidden'], atFirstPaint: [], shown: 'show' },
  { platform: 'darwin', args: [], atFirstPaint: [], shown: 'show' },
  {
    platform: 'linux',
    args: ['--hidden'],
    atFirstPaint: ['window.showInactive', 'window.minimize'],
    shown: 'restore',
  },
] as const)('a hidden start on $platform', async ({ platform, args, atFirstPaint, shown }) => {
  const answers = { 'app.getLoginItemSettings': { wasOpenedAtLogin: platform === 'darwin' } };
  const { desktop } = await startHost({ platform, args: [...args], answers });
  desktop.windows[0]!.emit('ready-to-show');
  expect(windowCalls(desktop)).toEqual(atFirstPaint);
  desktop.windows[0]!.emit(shown);
  expect(windowCalls(desktop)).toEqual([...atFirstPaint, 'window.maximize']);
});

test.each([
  { platform: 'win32', action: 'window.hide' },
  { platform: 'darwin', action: 'window.hide' },
  { platform: 'linux', action: 'window.minimize' },
] as const)(
  'on $platform a closed window stays alive until the application quits',
  async ({ platform, action }) => {
    const { app, desktop } = await startHost({ platform });
    const close = () => {
      const event = cancellable({});
      desktop.windows[0]!.emit('close', event);
      return event.defaultPrevented;
    };
    expect(close()).toBe(true);
    expect(windowCalls(desktop)).toEqual([action]);
    expect(desktop.argsOf('page.send')).toEqual([['window:closed', null]]);
    app.emit('before-quit');
    expect(close()).toBe(false);
  },
);

test('on macOS a window leaves the full screen before it hides', async () => {
  const { desktop } = await startHost({ platform: 'darwin', answers: { 'window.isFullScreen': true } });
  desktop.windows[0]!.emit('close', cancellable({}));
  expect(windowCalls(desktop)).toEqual(['window.setFullScreen']);
  desktop.windows[0]!.emit('leave-full-screen');
  expect(windowCalls(desktop).at(-1)).toBe('window.hide');
});

test('screens that crashed come back', async () => {
  const { desktop } = await startHost();
  vi.useFakeTimers();
  desktop.windows[0]!.webContents.emit('render-process-gone', {}, { reason: 'oom' });
  vi.runAllTimers();
  vi.useRealTimers();
  expect(desktop.argsOf('page.reload')).toHaveLength(1);
});

test('a window does not hold up the end of a Windows session, and stays when that is called off', async () => {
  const { desktop } = await startHost({ platform: 'win32' });
  const [window] = desktop.windows;
  const close = () => {
    const event = cancellable({});
    window!.emit('close', event);
    return event.defaultPrevented;
  };
  window!.emit('query-session-end', cancellable({}));
  expect(close()).toBe(false);
  window!.emit('focus');
  expect(close()).toBe(true);
});

test('no page can keep its window open', async () => {
  const { desktop } = await startHost();
  await desktop.ask('morvela://app/index.html', 'assets:open-viewer', 'https://example.com/notice');
  for (const { webContents } of desktop.windows) {
    const event = cancellable({});
    webContents.emit('will-prevent-unload', event);
    expect(event.defaultPrevented).toBe(true);
  }
});

test('a second start brings the first window up, anew if it is gone, and opens none of its own', async () => {
  const first = await startHost({ answers: { 'window.isMinimized': true } });
  first.app.emit('second-instance');
  expect(windowCalls(first.desktop).slice(-3)).toEqual(['window.restore', 'window.show', 'window.focus']);

  first.desktop.answers['window.isDestroyed'] = true;
  first.app.emit('second-instance');
  expect(first.desktop.windows).toHaveLength(2);

  const second = await startHost({ answers: { 'app.requestSingleInstanceLock': false } });
  expect(second.desktop.argsOf('app.quit')).toHaveLength(1);
  expect(second.desktop.windows).toEqual([]);
});

test('pages are sandboxed and see nothing but the bridge', async () => {
  const { desktop } = await startHost();
  const { webPreferences } = desktop.windows[0]!.options;
  expect(webPreferences).toEqual({
    preload: expect.stringMatching(/bridge.index\.cjs$/) as string,
    sandbox: true,
    contextIsolation: true,
    plugins: true,
    backgroundThrottling: false,
  });
});

test('a development run takes no lock and is never updated', async () => {
  const { desktop } = await startHost({ isDevelopmentRun: true });
  expect(desktop.argsOf('app.requestSingleInstanceLock')).toEqual([]);
  const state = { status: 'not-available', version: null };
  expect(await desktop.ask('morvela://app/index.html', 'update:check')).toEqual(state);
});

test('the screens hear how long the machine slept, and that it was unlocked', async () => {
  const { desktop, powerMonitor } = await startHost();
  powerMonitor.emit('resume');
  powerMonitor.emit('suspend');
  powerMonitor.emit('resume');
  powerMonitor.emit('unlock-screen');
  const signals = desktop.argsOf('page.send').map(([, signal]) => signal);
  expect(signals).toEqual([
    { reason: 'resume', sleptMs: null },
    { reason: 'resume', sleptMs: expect.any(Number) as number },
    { reason: 'unlock' },
  ]);
});
