// @vitest-environment node
import { expect, test } from 'vitest';
import { parsePayload } from './notifications.ts';
import { startHost } from './testing/startHost.ts';

const OWN_PAGE = 'morvela://app/index.html';
const DUE = { id: 'n1', title: 'GSTR-3B is due' };

test.each([
  { value: { ...DUE, id: 'x'.repeat(64), body: '' }, shown: { ...DUE, id: 'x'.repeat(64) } },
  { value: { ...DUE, id: 'x'.repeat(65) }, shown: null },
  { value: { ...DUE, id: 7 }, shown: null },
  { value: { ...DUE, title: '  ' }, shown: null },
  {
    value: { ...DUE, title: 't'.repeat(200), body: 'b'.repeat(300) },
    shown: { ...DUE, title: 't'.repeat(120), body: 'b'.repeat(240) },
  },
  { value: { ...DUE, body: 7 }, shown: DUE },
])('$value becomes $shown', ({ value, shown }) => {
  expect(parsePayload(value)).toEqual(shown);
});

test('a click brings the window to the front and tells the screens which notification it was', async () => {
  const { desktop } = await startHost({ platform: 'darwin', answers: { 'window.isMinimized': true } });
  const show = () => desktop.ask(OWN_PAGE, 'notifications:show', DUE);
  expect(await show()).toBe(true);
  expect(desktop.notifications[0]!.options).toEqual({ title: DUE.title, silent: false });
  expect(desktop.argsOf('notification.show')).toHaveLength(1);

  const before = desktop.calls.length;
  desktop.notifications[0]!.emit('click');
  expect(desktop.calls.slice(before).map(({ name }) => name)).toEqual([
    'window.isDestroyed',
    'window.isMinimized',
    'window.restore',
    'window.show',
    'window.focus',
    'app.focus',
    'page.send',
  ]);
  expect(desktop.argsOf('page.send')).toEqual([['notifications:clicked', 'n1']]);

  await show();
  desktop.notifications[1]!.emit('close', {});
  desktop.answers['window.isDestroyed'] = true;
  desktop.notifications[1]!.emit('click');
  expect(desktop.argsOf('page.send')).toHaveLength(1);

  desktop.answers['Notification.isSupported'] = false;
  expect(await show()).toBe(false);
  expect(desktop.notifications).toHaveLength(2);
});

test.each([
  { platform: 'darwin', opened: ['x-apple.systempreferences:com.apple.preference.notifications'] },
  { platform: 'win32', opened: ['ms-settings:notifications'] },
  { platform: 'linux', opened: [] },
] as const)("the system's settings on $platform", async ({ platform, opened }) => {
  const { desktop } = await startHost({ platform });
  const openSettings = () => desktop.ask(OWN_PAGE, 'notifications:open-settings');
  expect(await openSettings()).toBe(opened.length > 0);
  expect(desktop.argsOf('shell.openExternal').flat()).toEqual(opened);
  desktop.answers['shell.openExternal'] = () => Promise.reject(new Error('nothing opens this'));
  expect(await openSettings()).toBe(false);
});
