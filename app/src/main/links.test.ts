// @vitest-environment node
import { expect, test } from 'vitest';
import { cancellable } from '../../../electron-stand-in/src/cancellable.ts';
import { startHost } from './testing/startHost.ts';

const OWN_PAGE = 'morvela://app/index.html#/tasks';

test.each([
  { address: 'https://example.com/a?b=1', isOpenedBySystem: true },
  { address: 'http://example.com/', isOpenedBySystem: true },
  { address: 'mailto:ca@example.com', isOpenedBySystem: true },
  { address: 'tel:+911234567890', isOpenedBySystem: true },
  { address: 'morvela://app.example.com/index.html', isOpenedBySystem: false },
  { address: 'morvela://other/index.html', isOpenedBySystem: false },
  { address: 'file:///etc/passwd', isOpenedBySystem: false },
  { address: 'javascript:alert(1)', isOpenedBySystem: false },
  { address: 'ms-msdt:/id', isOpenedBySystem: false },
  { address: 'no address', isOpenedBySystem: false },
])('$address never replaces the screens', async ({ address, isOpenedBySystem }) => {
  const { desktop } = await startHost();
  const navigation = cancellable({ url: address });
  desktop.windows[0]!.webContents.emit('will-navigate', navigation);
  expect(navigation.defaultPrevented).toBe(true);

  const [decide] = desktop.argsOf('page.setWindowOpenHandler')[0] as [(details: { url: string }) => unknown];
  expect(decide({ url: address })).toEqual({ action: 'deny' });
  expect(desktop.argsOf('shell.openExternal')).toEqual(isOpenedBySystem ? [[address], [address]] : []);
});

test('the screens may reload, and Facebook signs in inside the application', async () => {
  const { desktop } = await startHost();
  const reload = cancellable({ url: OWN_PAGE });
  desktop.windows[0]!.webContents.emit('will-navigate', reload);
  expect(reload.defaultPrevented).toBe(false);

  const [decide] = desktop.argsOf('page.setWindowOpenHandler')[0] as [(details: { url: string }) => unknown];
  expect(decide({ url: 'https://www.facebook.com/dialog/oauth' })).toMatchObject({
    action: 'allow',
    overrideBrowserWindowOptions: { width: 620, height: 780, webPreferences: { sandbox: true } },
  });
  expect(decide({ url: 'https://www.facebook.com.example.com/' })).toEqual({ action: 'deny' });
});

test.each([
  { params: { isEditable: true, selectionText: '' }, roles: 'undo redo | cut copy paste | selectAll' },
  { params: { isEditable: false, selectionText: 'GSTR-1' }, roles: 'copy | selectAll' },
  { params: { isEditable: false, selectionText: '  ' }, roles: null },
])('the context menu offers $roles', async ({ params, roles }) => {
  // Elsewhere the tray has a menu of its own.
  const { desktop } = await startHost({ platform: 'darwin' });
  desktop.windows[0]!.webContents.emit('context-menu', {}, params);
  const [entries] = (desktop.argsOf('Menu.buildFromTemplate')[0] ?? []) as [{ role?: string }[]?];
  expect(entries?.map(({ role }) => role ?? '|').join(' ') ?? null).toBe(roles);
  expect(desktop.argsOf('menu.popup')).toHaveLength(roles ? 1 : 0);
});
