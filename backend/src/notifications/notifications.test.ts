import type { NotificationRecord } from '@morvela/contract/notifications';
import { expect, test, vi } from 'vitest';
import { inFirm } from '../database/database.ts';
import { aFirm } from '../testing/aFirm.ts';
import { openWindow, PATIENCE } from '../testing/openWindow.ts';
import { notify } from './notify.ts';

const aNotice = { category: 'TASK', type: 'TASK_ASSIGNED', title: 'GSTR-3B is yours' } as const;

test('a notice reaches its people, and reading it shows in all of their windows', async () => {
  const firm = await aFirm();
  const [asha, ravi, otherFirm] = [await firm.person(), await firm.person('STAFF'), await aFirm()];
  const stranger = await otherFirm.person();
  const [desk, laptop] = [await openWindow(asha), await openWindow(asha)];

  await inFirm(firm, tx => notify(tx, firm.id, [asha.id], aNotice));
  await inFirm(firm, tx =>
    notify(tx, firm.id, [asha.id], { ...aNotice, category: 'FORUM', linkPath: '/forum/q/1' }),
  );

  const { data: list, meta } = await asha.get<NotificationRecord[]>('/notifications');
  expect(list).toMatchObject([
    { category: 'FORUM', linkPath: '/forum/q/1' },
    { ...aNotice, readAt: null },
  ]);
  expect(meta).toEqual({ total: 2, unread: 2 });
  const { readAt: _unread, ...first } = list[1]!;
  await expect(desk.hears('notification-created')).resolves.toMatchObject({
    firmId: firm.id,
    unread: 1,
    latestAt: first.createdAt,
    notification: first,
  });
  expect((await asha.get('/notifications/unread-count?category=FORUM')).data).toMatchObject({ unread: 1 });
  expect((await asha.get(`/notifications?createdAfter=${first.createdAt}`)).data).toHaveLength(1);
  for (const other of [ravi, stranger]) expect((await other.get('/notifications')).data).toEqual([]);

  await ravi.post(`/notifications/${first.id}/read`);
  await asha.post(`/notifications/${first.id}/read`);
  await expect(laptop.hears('notification-read')).resolves.toEqual({
    firmId: firm.id,
    unread: 1,
    latestAt: list[0]!.createdAt,
    readIds: [first.id],
  });
  await asha.post('/notifications/read-all');
  expect((await asha.get('/notifications?unreadOnly=true')).meta).toEqual({ total: 0, unread: 0 });
});

test('of many notices at once, the last frame has the whole count and the latest time', async () => {
  const firm = await aFirm();
  const [asha, ravi] = [await firm.person(), await firm.person()];
  const window = await openWindow(asha);
  const people = [asha.id, ravi.id];
  await Promise.all(
    Array.from({ length: 20 }, async (_, index) =>
      inFirm(firm, tx => notify(tx, firm.id, index % 2 ? people : people.toReversed(), aNotice)),
    ),
  );
  await vi.waitFor(() => expect(window.frames).toHaveLength(20), PATIENCE);
  const { data: now } = await asha.get('/notifications/unread-count');
  expect(now.unread).toBe(20);
  expect(window.frames.at(-1)?.data).toMatchObject(now);
});

test('a notice that is taken back with its transaction is told to nobody', async () => {
  const firm = await aFirm();
  const asha = await firm.person();
  const window = await openWindow(asha);
  await inFirm(firm, tx => notify(tx, firm.id, [], aNotice));
  const failing = inFirm(firm, async tx => {
    await notify(tx, firm.id, [asha.id], aNotice);
    throw new Error('No task after all');
  });
  await expect(failing).rejects.toThrow('No task after all');
  await inFirm(firm, tx => notify(tx, firm.id, [asha.id], aNotice));
  await expect(window.hears('notification-created')).resolves.toMatchObject({ unread: 1 });
});
