import { envelope, fakeBackend, type SentRequest } from '../testing/fakeBackend.ts';
import type { NotificationRecord, UnreadStatus } from '@morvela/contract/notifications';
import { beforeEach, expect, test, vi } from 'vitest';
import { store } from '../store/store.ts';
import { circleApi } from '../circle/circleApi.ts';
import { askedSince, followFrames, receive, wait } from '../testing/frames.ts';
import { onIncomingNotifications } from './notificationFrames.ts';
import { notificationsApi } from './notificationsApi.ts';

const latestAt = '2027-01-05T10:00:00.000Z';

const created = (id: string, unread: number, changes: Partial<NotificationRecord> = {}) =>
  receive({
    type: 'notification-created',
    data: {
      firmId: 'firm-1',
      unread,
      latestAt,
      notification: {
        id,
        category: 'TASK',
        type: 'TASK_ASSIGNED',
        title: 'GSTR-3B for June',
        body: null,
        linkPath: null,
        createdAt: latestAt,
        ...changes,
      },
    },
  });

const read = (data: unknown) =>
  receive({ type: 'notification-read', data: data as UnreadStatus & { readIds: string[] } });

const { getNotifications, getUnreadNotificationCount, getUnreadCountByCategory } = notificationsApi.endpoints;
const badges = () => ({
  all: getUnreadNotificationCount.select()(store.getState()).data?.unread,
  forum: getUnreadCountByCategory.select('FORUM')(store.getState()).data,
});

const LIST = 'GET /notifications';
const COUNT = 'GET /notifications/unread-count';
const FORUM_COUNT = 'GET /notifications/unread-count FORUM';

const alerted = vi.fn<(alerts: NotificationRecord[]) => void>();
onIncomingNotifications(alerted);
let sent: SentRequest[];

followFrames();

beforeEach(async () => {
  alerted.mockClear();
  sent = fakeBackend({
    [LIST]: () => envelope({ data: [], meta: { total: 0, unread: 0 } }),
    [COUNT]: { unread: 2, latestAt: null },
    'GET /circle/counts': {},
  });
  await store.dispatch(getNotifications.initiate());
  await store.dispatch(getUnreadNotificationCount.initiate());
  await store.dispatch(getUnreadCountByCategory.initiate('FORUM'));
  await store.dispatch(circleApi.endpoints.getCircleCounts.initiate());
  askedSince(sent);
});

test('notifications that arrive together give one count, one list and one batch of alerts', async () => {
  for (let index = 1; index <= 12; index += 1) await created(`n${index}`, index);
  await wait(3000);
  expect(badges().all).toBe(12);
  expect(askedSince(sent)).toEqual([LIST]);
  const alerts = alerted.mock.calls.map(([batch]) => batch.map(({ id }) => id));
  expect(alerts).toEqual([['n12', 'n11', 'n10', 'n9', 'n8', 'n7', 'n6', 'n5', 'n4', 'n3']]);
});

test.each<[string, () => Promise<void>, string[]]>([
  ['of another firm', () => read({ firmId: 'firm-2', unread: 7, latestAt }), []],
  ['about the forum', () => created('n1', 3, { category: 'FORUM' }), [LIST, FORUM_COUNT]],
  ['about reading, of whatever category', () => read({ unread: 1, latestAt }), [LIST, FORUM_COUNT]],
  ['about a circle chat', () => created('n1', 3, { category: 'CIRCLE', type: 'CIRCLE_MESSAGE' }), [LIST]],
  [
    'about a circle task',
    () => created('n1', 3, { category: 'CIRCLE', type: 'CIRCLE_TASK' }),
    ['GET /circle/counts', LIST],
  ],
  ['with a count below zero', () => read({ unread: -1, latestAt }), [LIST, COUNT, FORUM_COUNT]],
  ['with half a notification', () => read({ unread: 1.5, latestAt }), [LIST, COUNT, FORUM_COUNT]],
  ['without a latest time', () => read({ unread: 1 }), [LIST, COUNT, FORUM_COUNT]],
  ['without data', () => read(null), [LIST, COUNT, FORUM_COUNT]],
])('a frame %s asks the server only for what it changes', async (_about, arrive, expected) => {
  await arrive();
  await wait(3000);
  expect(askedSince(sent)).toEqual(expected);
});

test('a notification that makes no sense counts, but alerts nobody', async () => {
  await created('n1', 3, { createdAt: 'yesterday' });
  await wait(3000);
  expect(badges().all).toBe(3);
  expect(alerted).not.toHaveBeenCalled();
});

test('once everything is read, the forum badge goes without asking', async () => {
  expect(badges()).toEqual({ all: 2, forum: 2 });
  await read({ unread: 0, latestAt: null });
  await wait(3000);
  expect(badges()).toEqual({ all: 0, forum: 0 });
  expect(askedSince(sent)).toEqual([LIST]);
});
