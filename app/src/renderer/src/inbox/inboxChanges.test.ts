import { fakeBackend } from '../testing/fakeBackend.ts';
import { expect, test } from 'vitest';
import { store } from '../store/store.ts';
import { followFrames, receive, wait } from '../testing/frames.ts';
import { inboxApi } from './inboxApi.ts';
import { onInboxChanged } from './inboxChanges.ts';

followFrames();

const { getUnreadCount } = inboxApi.endpoints;
const count = () => getUnreadCount.select()(store.getState()).data;

test('the count follows the active firm, and the inbox hears of it every 20 seconds at most', async () => {
  fakeBackend({ 'GET /inbox/unread-count': { total: 1, byChannel: { email: 1 } } });
  await store.dispatch(getUnreadCount.initiate());
  const heardAt: number[] = [];
  const start = Date.now();
  const stopListening = onInboxChanged(() => heardAt.push(Date.now() - start));

  await receive({ type: 'unread-count', data: { firmId: 'firm-2', total: 9, byChannel: {} } });
  expect(count()?.total).toBe(1);
  for (const total of [2, 3, 4, 5]) {
    await receive({ type: 'unread-count', data: { firmId: 'firm-1', total, byChannel: { email: total } } });
    await wait(5000);
  }
  await wait(60_000);
  stopListening();
  expect(count()).toEqual({ total: 5, byChannel: { email: 5 } });
  const [first = NaN, second = NaN, ...further] = heardAt;
  expect(first).toBeLessThan(3000);
  expect(second - first).toBeGreaterThanOrEqual(20_000);
  expect(further).toEqual([]);
});
