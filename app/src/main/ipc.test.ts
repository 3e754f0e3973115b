// @vitest-environment node
import { expect, test, vi } from 'vitest';
import type { HostRequests } from '../shared/hostChannels.ts';
import { recordDesktop, startHost } from './testing/startHost.ts';

const OWN_PAGE = 'morvela://app/index.html';
const FOREIGN_PAGES = [
  'https://example.com/',
  'morvela://app.example.com/',
  'file:///index.html',
  'about:srcdoc',
  '',
];

const VALUES = {
  text: 'https://example.com/',
  number: 7,
  boolean: true,
  record: { active: true, dimmed: true, id: 'n1', title: 'Task due' },
  bytes: new Uint8Array(1),
  nothing: undefined,
};

type Kind = keyof typeof VALUES;

/** What each request takes. */
const REQUESTS: Record<keyof HostRequests, Kind[]> = {
  'auth:get-token': [],
  'auth:save-token': ['text'],
  'auth:clear-token': [],
  'auth:google-sign-in': [],
  'auth:google-cancel': [],
  'assets:open-viewer': ['text'],
  'assets:download-file': ['text'],
  'oauth:open-window': ['text', 'text'],
  'oauth:open-browser': ['text'],
  'oauth:cancel-browser': [],
  'update:restart': [],
  'update:check': [],
  'update:state': [],
  'fs:save-file': ['text', 'bytes'],
  'fs:show-item-in-folder': ['text'],
  'activity:start': ['number'],
  'activity:stop': [],
  'activity:collect': [],
  'activity:idle-state': ['number'],
  'notifications:show': ['record'],
  'notifications:is-supported': [],
  'notifications:open-settings': [],
  'app:get-open-at-login': [],
  'app:set-open-at-login': ['boolean'],
  'app:set-badge-count': ['number'],
  'app:get-version': [],
  'window:set-title-bar-overlay': ['record'],
  'window:focus': [],
  'window:set-attention': ['record'],
  'clipboard:write-text': ['text'],
};

/** These answer any value, with a default in place of a wrong one. */
const DEFAULTS = [
  { name: 'clipboard.writeText', args: [''] },
  { name: 'powerMonitor.getSystemIdleState', args: [60] },
];

const requests = Object.entries(REQUESTS);

test('every request is answered, and none for a page that is not ours', async () => {
  const { desktop } = await startHost();
  const answered = desktop.argsOf('ipcMain.handle').map(([channel]) => channel);
  expect(new Set(answered)).toEqual(new Set(Object.keys(REQUESTS)));
  const before = desktop.calls.length;
  for (const [channel, kinds] of requests) {
    const args = kinds.map(kind => VALUES[kind]);
    for (const page of FOREIGN_PAGES) {
      await expect(desktop.ask(page, channel, ...args)).rejects.toThrow('Only the pages of the application');
    }
  }
  expect(desktop.calls).toHaveLength(before);
});

test('a value of the wrong type has no effect', async () => {
  const { desktop } = await startHost({ answers: { 'app.isPackaged': true } });
  const before = desktop.calls.length;
  for (const [channel, kinds] of requests) {
    const args = kinds.map(kind => VALUES[kind]);
    for (const [index, kind] of kinds.entries()) {
      for (const wrong of Object.keys(VALUES) as Kind[]) {
        // Bytes are a record too, with nothing in it.
        if (wrong === kind || (kind === 'record' && wrong === 'bytes')) continue;
        await desktop.ask(OWN_PAGE, channel, ...args.with(index, VALUES[wrong])).catch(() => {});
      }
    }
  }
  for (const effect of desktop.calls.slice(before)) expect(DEFAULTS).toContainEqual(effect);
});

test('messages count only from our pages, and only while someone listens', async () => {
  const { desktop } = await recordDesktop();
  const { listen } = await import('./ipc.ts');
  const heard = vi.fn<(...args: unknown[]) => void>();
  const stop = listen('update:set-on-call', (_page, isOnCall) => heard(isOnCall));
  for (const page of FOREIGN_PAGES) desktop.tell(page, 'update:set-on-call', true);
  desktop.tell(OWN_PAGE, 'update:set-on-call', false);
  stop();
  desktop.tell(OWN_PAGE, 'update:set-on-call', true);
  expect(heard.mock.calls).toEqual([[false]]);
});

test('the title bar overlay follows the dimmed page', async () => {
  const { desktop } = await startHost({ platform: 'win32' });
  const setOverlay = (overlay: unknown) => desktop.ask(OWN_PAGE, 'window:set-title-bar-overlay', overlay);
  await setOverlay({ dimmed: true });
  await setOverlay({ dimmed: 'yes' });
  expect(desktop.argsOf('window.setTitleBarOverlay')).toEqual([
    [{ color: '#8c8c8c', symbolColor: '#ffffff' }],
    [{ color: '#ffffff', symbolColor: '#4b5563' }],
  ]);
  await expect(setOverlay(undefined)).rejects.toThrow('Expected a record');
});
