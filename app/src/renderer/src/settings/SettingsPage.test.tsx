import { fakeBackend } from '../testing/fakeBackend.ts';
import { type Permission, PERMISSIONS } from '@morvela/contract/permissions';
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { Link, MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startUnsavedInputTracking } from '../forms/unsavedInputTracking.ts';
import { registerConfirmListener } from '../notices/confirmDialog.ts';
import { baseApi } from '../requests/baseApi.ts';
import { credentialsReceived } from '../session/authSlice.ts';
import { store } from '../store/store.ts';
import { authUser } from '../testing/people.ts';
import { SettingsPage } from './SettingsPage.tsx';

startUnsavedInputTracking();

const { SETTINGS_VIEW, SETTINGS_ROLES_MANAGE } = PERMISSIONS;

beforeEach(() => fakeBackend({}));
afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
});

const open = (permissions: Permission[], asked: { panel?: string; search?: string } = {}) => {
  store.dispatch(
    credentialsReceived({ accessToken: 'token', user: authUser('asha', { role: { permissions } }) }),
  );
  const { search, panel } = asked;
  return render(
    <Provider store={store}>
      <MemoryRouter initialEntries={[{ pathname: '/settings', search, state: panel ? { panel } : null }]}>
        <SettingsPage />
        <Link to="/settings?panel=integrations">To integrations</Link>
        <Link to="/settings?panel=tasks">To task defaults</Link>
        <Link to="/settings">To settings</Link>
      </MemoryRouter>
    </Provider>,
  );
};

const selected = () =>
  screen.queryAllByRole('menuitem').find(item => item.classList.contains('ant-menu-item-selected'))
    ?.textContent;

test.each<[Permission[], Parameters<typeof open>[1], string | undefined]>([
  [[], {}, 'Notifications'],
  [[], { panel: 'invoice' }, 'Notifications'],
  [[SETTINGS_VIEW], {}, 'Firm Profile'],
  [[SETTINGS_VIEW], { search: '?panel=integrations' }, 'Integrations'],
  [[SETTINGS_VIEW], { panel: 'rate-card', search: '?panel=invoice' }, 'Rate Card'],
  [[SETTINGS_VIEW], { panel: 'roles' }, undefined],
  [[SETTINGS_VIEW, SETTINGS_ROLES_MANAGE], { panel: 'roles' }, 'Roles & Permissions'],
])('with the rights %j, a link with %j opens %s', (permissions, asked, expected) => {
  open(permissions, asked);
  expect(selected()).toBe(expected);
});

test('a choice in the menu holds until a link asks for another panel', async () => {
  open([SETTINGS_VIEW], { search: '?panel=integrations' });
  await userEvent.click(screen.getByRole('menuitem', { name: 'Notifications' }));
  await vi.waitFor(() => expect(selected()).toBe('Notifications'));
  await userEvent.click(screen.getByText('To integrations'));
  expect(selected()).toBe('Notifications');
  await userEvent.click(screen.getByText('To settings'));
  expect(selected()).toBe('Firm Profile');
});

const review = () => screen.queryByRole('switch', { name: 'Ask for a review' });

test('what was changed in a panel is still there after a look at another one', async () => {
  open([SETTINGS_VIEW], { search: '?panel=tasks' });
  await userEvent.click(review()!);
  await userEvent.click(screen.getByText('To settings'));
  expect(review()).toBeNull();
  await userEvent.click(screen.getByText('To task defaults'));
  expect(review()?.getAttribute('aria-checked')).toBe('true');
});

test('a price that was typed but not applied is left behind only by who says so', async () => {
  const rate = {
    globalRateCardId: 'g',
    name: 'GSTR-9',
    section: 'GST',
    globalAmount: 9000,
    firmAmount: null,
  };
  fakeBackend({ 'GET /rate-cards/effective': [rate] });
  const asked: string[] = [];
  registerConfirmListener(({ title, resolve }) => {
    asked.push(title ?? '');
    resolve(asked.length > 1);
  });
  open([SETTINGS_VIEW], { panel: 'rate-card' });
  await userEvent.type(await screen.findByPlaceholderText('Using ICAI'), '17000');
  for (const panel of ['Rate Card', 'Notifications']) {
    await userEvent.click(screen.getByRole('menuitem', { name: 'Notifications' }));
    await vi.waitFor(() => expect(selected()).toBe(panel));
  }
  expect(asked).toEqual(['Leave without saving?', 'Leave without saving?']);
});
