// @vitest-environment node
import { expect, test, vi } from 'vitest';
import type { HostBridge } from '../shared/hostBridge.ts';
import { recordDesktop } from '../main/testing/startHost.ts';

const openBridge = async () => {
  const recording = await recordDesktop();
  await import('./index.ts');
  const [[name, api]] = recording.desktop.argsOf('contextBridge.exposeInMainWorld') as [[string, HostBridge]];
  expect(name).toBe('api');
  return { ...recording, api };
};

test('every method reaches a channel of its own', async () => {
  const { api, desktop, ipcRenderer } = await openBridge();
  const methods = Object.values(api).flatMap(area => Object.values(area));
  const subscribe = vi.spyOn(ipcRenderer, 'on');
  for (const method of methods) (method as (...args: unknown[]) => unknown)(vi.fn());
  const channels = [
    ...['ipcRenderer.invoke', 'ipcRenderer.send'].flatMap(name => desktop.argsOf(name)),
    ...subscribe.mock.calls,
  ].map(([channel]) => channel);
  expect(new Set(channels)).toHaveLength(methods.length);
});

test('a subscriber gets the value alone, and leaves without the others', async () => {
  const { api, ipcRenderer } = await openBridge();
  const [first, second] = [vi.fn<(id: string) => void>(), vi.fn<(id: string) => void>()];
  const leave = api.notifications.onClicked(first);
  api.notifications.onClicked(second);
  ipcRenderer.emit('notifications:clicked', {}, 'n1');
  leave();
  leave();
  ipcRenderer.emit('notifications:clicked', {}, 'n2');
  expect(first.mock.calls).toEqual([['n1']]);
  expect(second.mock.calls).toEqual([['n1'], ['n2']]);
});

test('the page answers the question about unsaved text with its own id', async () => {
  const { api, desktop, ipcRenderer } = await openBridge();
  api.updates.answerUnsavedQuery(() => true);
  ipcRenderer.emit('update:unsaved-query', {}, 'question-1');
  expect(desktop.argsOf('ipcRenderer.send')).toEqual([['update:unsaved-reply', 'question-1', true]]);
});
