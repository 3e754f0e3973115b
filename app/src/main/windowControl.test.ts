// @vitest-environment node
import { expect, test } from 'vitest';
import { startHost } from './testing/startHost.ts';

const startWithAttention = async (platform: NodeJS.Platform) => {
  const { desktop } = await startHost({ platform, answers: { 'dock.bounce': 0 } });
  for (const active of [true, true, 'yes', false, false, true]) {
    await desktop.ask('morvela://app/index.html', 'window:set-attention', { active });
  }
  return desktop;
};

test('a call that rings in the background flashes in the taskbar', async () => {
  const desktop = await startWithAttention('win32');
  expect(desktop.argsOf('window.flashFrame').flat()).toEqual([true, true, false, false, true]);
});

test('on macOS the dock icon bounces once until it is told to stop', async () => {
  const desktop = await startWithAttention('darwin');
  const bounces = desktop.calls.filter(({ name }) => name.startsWith('dock.'));
  expect(bounces).toEqual([
    { name: 'dock.bounce', args: ['critical'] },
    { name: 'dock.cancelBounce', args: [0] },
    { name: 'dock.bounce', args: ['critical'] },
  ]);
});
