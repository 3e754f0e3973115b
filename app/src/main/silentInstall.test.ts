// @vitest-environment node
import { expect, test, vi } from 'vitest';
import { recordDesktop } from './testing/startHost.ts';

const SCREENS = 'morvela://app/index.html';

const openWindow = async () => {
  const { desktop, BrowserWindow } = await recordDesktop();
  const window = new BrowserWindow({}) as never;
  const { hasUnsavedInput, trackCallState } = await import('./silentInstall.ts');
  return { desktop, window, hasUnsavedInput, trackCallState, page: desktop.windows[0]!.webContents };
};

test.each([
  { reply: (id: string) => [id, false], wouldLoseText: false },
  { reply: (id: string) => [id, true], wouldLoseText: true },
  { reply: (id: string) => [id], wouldLoseText: true },
  { reply: () => ['another question', false], wouldLoseText: true },
])('only a clear no to the question itself allows a restart', async ({ reply, wouldLoseText }) => {
  vi.useFakeTimers();
  const { desktop, window, hasUnsavedInput } = await openWindow();
  const answer = hasUnsavedInput(window);
  const [[, question]] = desktop.argsOf('page.send') as [[string, string]];
  desktop.tell(SCREENS, 'update:unsaved-reply', ...reply(question));
  vi.advanceTimersByTime(5000);
  expect(await answer).toBe(wouldLoseText);
  vi.useRealTimers();
});

test('a call is forgotten with the page that told of it', async () => {
  const { desktop, window, trackCallState, page } = await openWindow();
  const isOnCall = trackCallState(window);
  const ring = () => desktop.tell(SCREENS, 'update:set-on-call', true);
  ring();
  page.emit('did-start-navigation', { isMainFrame: true, isSameDocument: true });
  page.emit('did-start-navigation', { isMainFrame: false, isSameDocument: false });
  expect(isOnCall()).toBe(true);
  page.emit('did-start-navigation', { isMainFrame: true, isSameDocument: false });
  expect(isOnCall()).toBe(false);
  ring();
  page.emit('render-process-gone');
  expect(isOnCall()).toBe(false);
});
