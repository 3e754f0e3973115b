// @vitest-environment node
import { expect, test } from 'vitest';
import { startHost } from './testing/startHost.ts';

const OWN_PAGE = 'morvela://app/index.html';

test.each([
  { platform: 'win32', size: 16 },
  { platform: 'linux', size: 22 },
] as const)('on $platform the tray opens and quits the application', async ({ platform, size }) => {
  const { desktop } = await startHost({ platform });
  expect(desktop.argsOf('image.resize')).toEqual([[{ width: size, height: size }]]);
  const [entries] = desktop.argsOf('Menu.buildFromTemplate')[0] as [{ label?: string; click?: () => void }[]];
  expect(entries.map(({ label }) => label)).toEqual(['Open Morvela', undefined, 'Quit Morvela']);
  entries[0]!.click!();
  desktop.trays[0]!.emit('click');
  expect(desktop.argsOf('window.show')).toHaveLength(2);
  entries[2]!.click!();
  expect(desktop.argsOf('app.quit')).toHaveLength(1);
});

test('the unread count shows on the icon and in the tray, and a senseless one changes nothing', async () => {
  const { desktop } = await startHost({ platform: 'win32' });
  for (const count of [5, 2.5, -1, '3', NaN, Infinity, 12_000, 0]) {
    await desktop.ask(OWN_PAGE, 'app:set-badge-count', count);
  }
  expect(desktop.argsOf('app.setBadgeCount')).toEqual([[5], [9999], [0]]);
  expect(desktop.argsOf('tray.setToolTip').flat()).toEqual([
    'Morvela',
    'Morvela – 5 unread',
    'Morvela – 9999 unread',
    'Morvela',
  ]);
});

test('macOS has the dock in place of a tray', async () => {
  const { desktop } = await startHost({ platform: 'darwin' });
  await desktop.ask(OWN_PAGE, 'app:set-badge-count', 5);
  expect(desktop.trays).toEqual([]);
  expect(desktop.argsOf('app.setBadgeCount')).toEqual([[5]]);
});
