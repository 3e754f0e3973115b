// @vitest-environment node
import { expect, test, vi } from 'vitest';
import { recordDesktop, startHost } from './testing/startHost.ts';

const FOREIGN_PAGES = [
  'https://example.com/',
  'morvela://app.example.com/',
  'file:///index.html',
  'about:srcdoc',
  '',
];

test('no channel answers a page that is not ours', async () => {
  const { desktop } = await startHost();
  const channels = desktop.argsOf('ipcMain.handle').map(([channel]) => String(channel));
  expect(channels).toHaveLength(30);
  const before = desktop.calls.length;
  for (const channel of channels) {
    for (const page of FOREIGN_PAGES) {
      await expect(desktop.ask(page, channel, 'text')).rejects.toThrow('Only the pages of the application');
    }
  }
  expect(desktop.calls).toHaveLength(before);
});

test('messages count only from our pages, and only while someone listens', async () => {
  const { desktop } = await recordDesktop();
  const { listen } = await import('./ipc.ts');
  const heard = vi.fn<(...args: unknown[]) => void>();
  const stop = listen('update:set-on-call', (_page, isOnCall) => heard(isOnCall));
  for (const page of FOREIGN_PAGES) desktop.tell(page, 'update:set-on-call', true);
  desktop.tell('morvela://app/index.html', 'update:set-on-call', false);
  stop();
  desktop.tell('morvela://app/index.html', 'update:set-on-call', true);
  expect(heard.mock.calls).toEqual([[false]]);
});

test('the title bar overlay follows the dimmed page', async () => {
  const { desktop } = await startHost({ platform: 'win32' });
  const setOverlay = (overlay: unknown) =>
    desktop.ask('morvela://app/index.html', 'window:set-title-bar-overlay', overlay);
  await setOverlay({ dimmed: true });
  await setOverlay({ dimmed: 'yes' });
  expect(desktop.argsOf('window.setTitleBarOverlay')).toEqual([
    [{ color: '#8c8c8c', symbolColor: '#ffffff' }],
    [{ color: '#ffffff', symbolColor: '#4b5563' }],
  ]);
  await expect(setOverlay(undefined)).rejects.toThrow('Expected a record');
});
