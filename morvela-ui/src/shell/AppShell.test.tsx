import { act, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Fragment, type ReactNode } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { AppShell, type AppShellProps } from './AppShell.tsx';
import type { NavSection } from './navItems.ts';

const navSections: NavSection[] = [
  {
    key: 'main',
    label: 'Main',
    items: [
      { key: 'inbox', label: 'Inbox', href: '/inbox', badge: 0 },
      { key: 'chat', label: 'Chat', href: '/chat', badge: 3 },
      { key: 'off', label: 'Off', href: '/off', disabled: true },
      {
        key: 'clients',
        label: 'Clients',
        href: '/clients',
        children: [{ key: 'portals', label: <b>Portals</b>, href: '/clients/portals' }],
      },
    ],
  },
  { key: 'more', label: 'More', collapsible: true, items: [{ key: 'help', label: 'Help', href: '/help' }] },
];

const goTo = vi.fn<AppShellProps['onNavigate']>();
const shellAt = (currentPath: string, more: Partial<AppShellProps> = {}) => (
  <AppShell
    appName="Morvela"
    navSections={navSections}
    currentPath={currentPath}
    onNavigate={goTo}
    {...more}
  />
);
const entry = (name: string) => screen.getByRole('menuitem', { name });
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const title = () => screen.getByRole('banner').textContent;

test('the path selects its entry, opens its group and names the page', () => {
  const { rerender } = render(shellAt('/inbox'));
  expect(entry('Inbox').getAttribute('aria-current')).toBe('page');
  expect(title()).toBe('Inbox');
  expect(entry('Clients').getAttribute('aria-expanded')).toBe('false');

  rerender(shellAt('/clients/portals'));
  expect(entry('Clients').getAttribute('aria-expanded')).toBe('true');
  expect(title()).toBe('Morvela');

  rerender(
    shellAt('/nowhere', { topbarTitle: 'Lost', user: { name: 'asha m rao', email: '', role: 'Partner' } }),
  );
  expect(title()).toBe('LostAMasha m raoPartner');
});

test('a click opens an entry, unless it is disabled', async () => {
  render(shellAt('/inbox'));
  await userEvent.click(entry('Off'));
  expect(goTo).not.toHaveBeenCalled();
  await userEvent.click(entry('Chat 3'));
  expect(goTo).toHaveBeenCalledExactlyOnceWith('/chat', navSections[0]?.items[1]);
});

test('a collapsible section closes and opens', async () => {
  render(shellAt('/inbox'));
  const toggle = screen.getByRole('button', { name: 'More', expanded: true });
  await userEvent.click(toggle);
  expect(screen.queryByRole('menuitem', { name: 'Help' })).toBeNull();
  await userEvent.click(toggle);
  expect(entry('Help')).toBeDefined();
});

test('a group opens at a click, and the arrow keys lead into it', async () => {
  goTo.mockClear();
  render(shellAt('/inbox'));
  await userEvent.click(entry('Clients'));
  expect(goTo).not.toHaveBeenCalled();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(goTo.mock.lastCall?.[0]).toBe('/clients/portals');
  await userEvent.click(entry('Clients'));
  expect(screen.queryByRole('menuitem', { name: 'Portals' })).toBeNull();
});

const Drawer = ({ open, children }: { open: boolean; children: ReactNode }) => open && children;

test('in a narrow window the sidebar opens once its code is there, and a line that drops takes nothing else away', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('innerWidth', 700);
  let isLineDown = true;
  const fetchCode = vi.fn<() => object>(() => {
    if (isLineDown) throw new TypeError('Failed to fetch');
    return { Drawer, ThemeProvider: Fragment };
  });
  vi.doMock('../controls/overlays.ts', fetchCode);
  render(shellAt('/inbox', { children: 'The inbox' }));
  await vi.waitFor(() => expect(fetchCode).toHaveBeenCalled());
  fireEvent.click(screen.getByRole('button', { name: 'Open navigation' }));
  expect(screen.queryByRole('menuitem')).toBeNull();
  expect(screen.getByText('The inbox')).toBeDefined();

  isLineDown = false;
  await act(() => vi.advanceTimersByTimeAsync(5000));
  await vi.waitFor(() => expect(entry('Inbox')).toBeDefined());
});
