import { act, cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { ConfigProvider } from 'antd';
import { MemoryRouter } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import type { UpdateState } from '../../../shared/hostChannels.ts';
import '../locales/catalogue.ts';

const state = (status: UpdateState['status'], version: string | null): UpdateState => ({ status, version });

/** The store lasts as long as the page, so each test opens a fresh one beside a host of its own. */
const openPage = async ({ isCollapsed = false } = {}) => {
  const listeners: ((state: UpdateState) => void)[] = [];
  const firstAnswer = Promise.withResolvers<UpdateState>();
  const host = {
    restart: vi.fn<() => Promise<void>>(),
    checkForUpdates: vi.fn<() => Promise<UpdateState>>(),
    getState: () => firstAnswer.promise,
    onStatus: (listener: (state: UpdateState) => void) => {
      listeners.push(listener);
      return () => {};
    },
  };
  window.api = { updates: host };
  vi.resetModules();
  const { UpdateModal } = await import('./UpdateModal.tsx');
  const { useUpdateSidebarAction } = await import('./useUpdateSidebarAction.tsx');
  const SidebarAction = () => {
    const action = useUpdateSidebarAction(isCollapsed);
    return (
      action && (
        <button type="button" data-testid="action" onClick={action.onClick}>
          {action.icon}
          {!isCollapsed && action.label}
        </button>
      )
    );
  };
  render(
    <ConfigProvider theme={{ token: { motion: false } }}>
      <MemoryRouter>
        <UpdateModal />
        <SidebarAction />
      </MemoryRouter>
    </ConfigProvider>,
  );
  return {
    host,
    push: (next: UpdateState) => act(() => listeners.forEach(listener => listener(next))),
    answerFirst: (first: UpdateState) => act(async () => firstAnswer.resolve(first)),
    action: () => screen.queryByTestId('action')?.textContent ?? null,
  };
};

afterEach(() => {
  cleanup();
  delete window.api;
});

test.each([
  [state('not-available', null), null],
  [state('error', null), null],
  [state('available', '2.0.0'), 'Update availablev2.0.0 · Downloading…'],
  [state('downloaded', '2.0.0'), 'Update availablev2.0.0 · Click to restart & install'],
  [state('error', '2.0.0'), 'Update availableDownload failed · Click to retry'],
])('what the host holds at first (%o) shows in the sidebar as %s', async (first, shown) => {
  const page = await openPage();
  await page.answerFirst(first);
  expect(page.action()).toBe(shown);
});

test('a push is newer than the answer that comes after it', async () => {
  const page = await openPage({ isCollapsed: true });
  page.push(state('downloading', '2.0.0'));
  await page.answerFirst(state('not-available', null));
  expect(page.action()).toBe('Update available. v2.0.0 · Downloading…');
});

test('"Not Now" holds for that version only', async () => {
  const user = userEvent.setup();
  const page = await openPage();
  page.push(state('downloaded', '2.0.0'));
  expect((await screen.findByRole('dialog')).textContent).toContain('Morvela 2.0.0 has been downloaded');
  await user.click(screen.getByRole('button', { name: 'Not Now' }));
  page.push(state('downloaded', '2.0.0'));
  await vi.waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  expect(page.action()).toContain('v2.0.0 · Click to restart');

  page.push(state('downloaded', '2.1.0'));
  await user.click(await screen.findByRole('button', { name: 'Restart & Update' }));
  expect(page.host.restart).toHaveBeenCalledOnce();
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Not Now' }).disabled).toBe(true);
});

test('a failed download is tried again at a click', async () => {
  const page = await openPage();
  page.push(state('error', '2.0.0'));
  page.host.checkForUpdates.mockResolvedValue(state('downloading', '2.0.0'));
  await userEvent.click(screen.getByTestId('action'));
  expect(page.host.checkForUpdates).toHaveBeenCalledOnce();
  expect(page.action()).toContain('Downloading…');
});
