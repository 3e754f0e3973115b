import { envelope, fakeBackend, type SentRequest } from '../../testing/fakeBackend.ts';
import type { NotificationPreferences, NotificationRecord } from '@morvela/contract/notifications';
import { act, cleanup, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { MemoryRouter, useLocation } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { store } from '../../store/store.ts';
import { followFrames, receive, wait } from '../../testing/frames.ts';
import { holdAlertsDuringCalls } from '../alertHold.ts';
import { NotificationBell } from '../NotificationBell.tsx';
import { setShownPath } from '../shownPath.ts';

const at = (minute: number) => new Date(Date.UTC(2027, 0, 4, 10, minute)).toISOString();
const notice = (minute: number, changes: Partial<NotificationRecord> = {}): NotificationRecord => ({
  id: `n${minute}`,
  category: 'TASK',
  type: 'TASK_ASSIGNED',
  title: `Notice ${minute}`,
  body: null,
  linkPath: `/task-triage/${minute}`,
  createdAt: at(minute),
  ...changes,
});
const preferences: NotificationPreferences = {
  revision: 1,
  pausedUntil: null,
  quietStartMin: null,
  quietEndMin: null,
  timezone: 'Asia/Kolkata',
  desktopMuted: ['LEAVE'],
  pushMuted: [],
  mandatoryTypes: [],
};

const Path = () => <p data-testid="path">{useLocation().pathname}</p>;

const show = vi.fn<(alert: { id: string; title: string; body?: string }) => Promise<boolean>>();
let click: (id: string) => void;
let status: { unread: number; latestAt: string | null };
let missed: NotificationRecord[];

followFrames();
beforeEach(async () => {
  localStorage.clear();
  // Windows wait differently long before they ask anything.
  vi.spyOn(Math, 'random').mockReturnValue(0.1);
  show.mockReset();
  vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  status = { unread: 1, latestAt: at(0) };
  window.api = {
    notifications: {
      show,
      isSupported: async () => false,
      onClicked: listener => {
        click = listener;
        return () => {};
      },
    },
  };
  fakeBackend({
    'GET /notifications/unread-count': () => status,
    'GET /notifications/preferences': () => preferences,
    'GET /notifications': ({ params }: SentRequest) => {
      const after = params.get('createdAfter') ?? '';
      const data = missed.filter(({ createdAt }) => createdAt > after);
      return envelope({ data, meta: { total: data.length, unread: data.length } });
    },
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
  await act(() => wait(100));
});
afterEach(cleanup);

const told = () => show.mock.calls.map(([{ title }]) => title);
const hear = async (...notifications: NotificationRecord[]) => {
  for (const notification of notifications)
    await receive({
      type: 'notification-created',
      data: { unread: 1, latestAt: notification.createdAt, notification },
    });
  await act(() => wait(4000));
};

test('each notification is told once, whatever road it comes by, and a click leads to the thing itself', async () => {
  expect(told()).toEqual([]);
  await hear(notice(1));
  expect(told()).toEqual(['Notice 1']);

  // The count and the list that are asked for after a lost connection know it too.
  missed = [notice(3), notice(2, { category: 'LEAVE' }), notice(1)];
  status = { unread: 3, latestAt: at(3) };
  act(() => void dispatchEvent(new Event('focus')));
  await act(() => wait(1000));
  await hear(notice(3));
  expect(told()).toEqual(['Notice 1', 'Notice 3']);

  act(() => click('n1'));
  await act(() => wait(100));
  expect(screen.getByTestId('path').textContent).toBe('/task-triage/1');
});

test('what was read on another device in the meantime is not told', async () => {
  for (const notification of [notice(1), notice(2)])
    await receive({
      type: 'notification-created',
      data: { unread: 1, latestAt: notification.createdAt, notification },
    });
  await receive({ type: 'notification-read', data: { unread: 1, latestAt: at(2), readIds: ['n2'] } });
  await act(() => wait(4000));
  expect(told()).toEqual(['Notice 1']);
});

test('many at once become three and a number', async () => {
  await hear(notice(1), notice(2), notice(3), notice(4), notice(5));
  expect(told()).toEqual(['Notice 5', 'Notice 4', 'Notice 3', 'Notifications']);
  expect(show.mock.lastCall?.[0].body).toBe('2 more new notifications');
});

test('nothing disturbs a call', async () => {
  holdAlertsDuringCalls(() => true);
  await hear(notice(1));
  holdAlertsDuringCalls(() => false);
  await hear(notice(2));
  expect(told()).toEqual(['Notice 2']);
});

test('in the window in use the newest shows beside the bell, but not what is on screen', async () => {
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  setShownPath('/mdm?thread=t1');
  await hear(notice(1), notice(2, { linkPath: '/mdm?thread=t1' }));
  screen.getByRole('button', { name: 'Notice 1' });
  expect(screen.queryByText('Notice 2')).toBeNull();
  await hear(notice(3));
  screen.getByRole('button', { name: 'Notice 3' });
  screen.getByRole('button', { name: '1 more: open notifications' });
  await act(() => wait(5000));
  expect(screen.queryByText('Notice 3')).toBeNull();
  expect(told()).toEqual([]);
  setShownPath(null);
});
