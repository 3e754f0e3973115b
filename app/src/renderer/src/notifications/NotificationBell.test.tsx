import { envelope, fakeBackend, type SentRequest } from '../testing/fakeBackend.ts';
import type { NotificationRecord } from '@morvela/contract/notifications';
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { MemoryRouter, useLocation } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';
import '../locales/catalogue.ts';
import { resolveNotificationRoute } from './notificationRoute.ts';
import { NotificationBell } from './NotificationBell.tsx';
import { formatNotificationTime } from './notificationTime.ts';

const setBadgeCount = vi.fn<(count: number) => Promise<void>>();
const notifications: NotificationRecord[] = Array.from({ length: 110 }, (_, i) => ({
  id: `n${i}`,
  category: 'TASK',
  type: 'TASK_ASSIGNED',
  title: `Notice ${i}`,
  body: null,
  linkPath: i === 0 ? null : '/task-triage/7',
  createdAt: '2025-03-01T10:00:00.000Z',
}));

const Path = () => <p data-testid="path">{useLocation().pathname}</p>;

const openList = async () => {
  await userEvent.click(await screen.findByRole('button', { name: '110 unread' }));
  const list = await screen.findByRole('dialog', { name: 'Notifications' });
  await within(list).findByText('Notice 0');
  return within(list);
};

let sent: SentRequest[];

beforeEach(() => {
  window.api = { app: { setBadgeCount } };
  sent = fakeBackend({
    'GET /notifications/unread-count': { unread: 110, latestAt: null },
    'GET /notifications': ({ params }: SentRequest) =>
      envelope({
        data: notifications.slice(0, Number(params.get('limit'))),
        meta: { total: 110, unread: 110 },
      }),
    'POST /notifications/n0/read': null,
    'POST /notifications/n1/read': null,
  });
  render(
    <Provider store={store}>
      <MemoryRouter>
        <NotificationBell />
        <Path />
      </MemoryRouter>
    </Provider>,
  );
});

afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
  vi.resetAllMocks();
});

test('the list grows by fifteen, up to a hundred', async () => {
  const list = await openList();
  const rows = () => list.getAllByTitle(/^Notice/).length;
  expect(rows()).toBe(15);
  for (const expected of [30, 45, 60, 75, 90, 100]) {
    fireEvent.click(list.getByText('Load more'));
    await waitFor(() => expect(rows()).toBe(expected));
  }
  expect(list.queryByText('Load more')).toBeNull();
});

test('a notice is read at a click and opens what it points to', async () => {
  const list = await openList();
  await userEvent.click(list.getByTitle('Notice 0'));
  expect(screen.getByTestId('path').textContent).toBe('/');
  await userEvent.click(list.getByTitle('Notice 1'));
  await waitFor(() => expect(screen.getByTestId('path').textContent).toBe('/task-triage/7'));
  expect(sent.filter(one => one.name.startsWith('POST')).map(one => one.name)).toEqual([
    'POST /notifications/n0/read',
    'POST /notifications/n1/read',
  ]);
});

test('the icon of the application shows the count until nobody is signed in', async () => {
  await waitFor(() => expect(setBadgeCount).toHaveBeenLastCalledWith(110));
  cleanup();
  expect(setBadgeCount).toHaveBeenLastCalledWith(0);
});

test.each([
  ['/hrms/leave/requests/42', '/hrms?tab=leave'],
  ['/hrms/leave', '/hrms?tab=me'],
  ['/clients?id=1', '/clients?id=1'],
  ['/dashboardx', null],
  ['//elsewhere.example/clients', null],
  ['https://elsewhere.example', null],
  [null, null],
])('the link %s opens %s', (link, route) => {
  expect(resolveNotificationRoute(link)).toBe(route);
});

test('without the circle its links open nothing', () => {
  expect(
    ['/circle/tasks/1', '/mdm?tab=circle', '/mdm?tab=staff'].map(link =>
      resolveNotificationRoute(link, false),
    ),
  ).toEqual([null, null, '/mdm?tab=staff']);
});

test.each([
  ['2025-03-12T11:59:30Z', 'just now'],
  ['2025-03-12T12:05:00Z', 'just now'],
  ['2025-03-12T11:01:00Z', '59 min ago'],
  ['2025-03-12T10:30:00Z', '1 hr ago'],
  ['2025-03-11T12:01:00Z', '23 hr ago'],
  ['2025-03-05T13:00:00Z', '6d ago'],
  ['2025-03-05T12:00:00Z', '05 Mar 2025'],
  ['soon', ''],
])('at noon of 12 March, %s is %j', (createdAt, age) => {
  expect(formatNotificationTime(createdAt, Date.parse('2025-03-12T12:00:00Z'))).toBe(age);
});
