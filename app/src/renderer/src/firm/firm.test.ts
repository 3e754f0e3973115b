import { envelope, fakeBackend } from '../testing/fakeBackend.ts';
import { expect, test } from 'vitest';
import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';
import { firmProfile } from './firmProfile.ts';
import { firmsApi } from './firmsApi.ts';

test('of several names for a fact the first that is there counts, even when empty', () => {
  expect(firmProfile({ id: '1', name: null, firmNameIcai: 'Rao & Co' }).name).toBe('Rao & Co');
  expect(firmProfile({ id: '1', name: '', firmNameIcai: 'Rao & Co' }).name).toBe('');
  expect(firmProfile({ id: '1', adminEmail: 'a@rao.in', emailId: 'office@rao.in' }).contactEmail).toBe(
    'office@rao.in',
  );
  expect(firmProfile({ id: '1' })).toMatchObject({ isActive: true, yearEstablished: null });
});

test.each([{ id: '1', name: 'Rao' }, { firm: { id: '1', name: 'Rao' } }])(
  'the firm comes as %j',
  async data => {
    fakeBackend({ 'GET /firms/profile': data });
    const asked = store.dispatch(
      firmsApi.endpoints.getFirmProfile.initiate(undefined, { forceRefetch: true }),
    );
    expect((await asked).data).toEqual({ id: '1', name: 'Rao' });
    asked.unsubscribe();
  },
);

test('the penalty list goes on only while the server says that there is more', async () => {
  const { initiate, select } = firmsApi.endpoints.getDashboardPenaltyBreakdown;
  const rows = [{ taskId: 't1' }];
  const metas: unknown[] = [{ total: 45, hasMore: true, isTruncated: true }, { hasMore: 'true' }];
  const sent = fakeBackend({
    'GET /firms/dashboard/penalty-breakdown': () => envelope({ data: rows, meta: metas.shift() }),
  });
  await store.dispatch(initiate());
  await store.dispatch(initiate(undefined, { direction: 'forward' }));
  await store.dispatch(initiate(undefined, { direction: 'forward' }));
  expect(sent.map(({ params }) => params.toString())).toEqual(['page=1&limit=20', 'page=2&limit=20']);
  expect(select()(store.getState()).data?.pages).toMatchObject([
    { rows, total: 45, page: 1, hasMore: true, isTruncated: true },
    { rows, total: 1, page: 2, hasMore: false, isTruncated: false },
  ]);
  store.dispatch(baseApi.util.resetApiState());
});
