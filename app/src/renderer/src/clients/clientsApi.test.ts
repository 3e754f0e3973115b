import { envelope, fakeBackend, refuse } from '../testing/fakeBackend.ts';
import type { Client } from '@morvela/contract/clients';
import { expect, test } from 'vitest';
import { store } from '../store/store.ts';
import { usersApi } from '../users/usersApi.ts';
import { clientsApi } from './clientsApi.ts';

const { getClient, getClients, updateClient, exportClientsCsv } = clientsApi.endpoints;

const client = (more: Partial<Client> = {}) => ({ id: 'c1', name: 'Mehta', isActive: true, ...more });
const listed = (page = 1) => getClients.select({ page })(store.getState()).data?.data[0];
const detail = () => getClient.select('c1')(store.getState()).data;

test('an update shows at once on every list and page, and a refused one is taken back', async () => {
  const known = {
    'GET /users': [{ userId: 'u2', name: 'Asha' }],
    'GET /clients': [client()],
    'GET /clients/c1': client({ gstin: 'G1' }),
  };
  fakeBackend(known);
  await store.dispatch(usersApi.endpoints.getUsers.initiate());
  await store.dispatch(getClients.initiate({ page: 1 }));
  await store.dispatch(getClient.initiate('c1'));

  const { promise: answer, resolve } = Promise.withResolvers();
  // What is asked again meanwhile takes its time.
  const slow = {
    'GET /clients': () => new Promise(() => {}),
    'GET /clients/c1': () => new Promise(() => {}),
  };
  fakeBackend({ ...slow, 'PUT /clients/c1': () => answer });
  const update = { id: 'c1', body: { assignedToUserId: 'u2', isActive: false } };
  const updating = store.dispatch(updateClient.initiate(update));
  const expected = { assignedTo: { id: 'u2', name: 'Asha' }, isActive: false };
  expect(listed()).toMatchObject(expected);
  expect(detail()).toMatchObject({ ...expected, gstin: 'G1' });
  resolve(refuse(403, 'You may not assign clients'));
  await updating;
  expect(listed()).toEqual(client());
  expect(detail()).toEqual(client({ gstin: 'G1' }));

  fakeBackend({ ...slow, 'PUT /clients/c1': { client: client({ city: 'Pune' }) } });
  await store.dispatch(updateClient.initiate({ id: 'c1', body: { city: 'Pune' } }));
  expect(listed()).toMatchObject({ city: 'Pune' });
});

test('what the portals are at shows on the open lists without fetching them', async () => {
  fakeBackend({ 'GET /clients': [client({ city: 'Pune' })] });
  await store.dispatch(getClients.initiate({ page: 2 }));
  fakeBackend({ 'GET /clients': [client({ enrichmentStatus: 'IN_PROGRESS' })] });
  await store.dispatch(getClients.initiate({ inFlightOnly: true }));
  expect(listed(2)).toMatchObject({ enrichmentStatus: 'IN_PROGRESS', city: 'Pune' });
});

test('an export is a file for chosen clients, and a job for all of them', async () => {
  const file = new Response('Name', { headers: { 'content-type': 'text/csv; charset=utf-8' } });
  const job = new Response(await envelope({ data: { jobId: 'j1' } }).text(), {
    headers: { 'content-type': 'application/json' },
  });
  const sent = fakeBackend({
    'POST /clients/export-csv': ({ body }: { body: unknown }) => (JSON.stringify(body) === '{}' ? job : file),
  });
  const [all, chosen] = [
    await store.dispatch(exportClientsCsv.initiate()),
    await store.dispatch(exportClientsCsv.initiate(['c1'])),
  ];
  expect(all.data).toEqual({ jobId: 'j1' });
  expect(await (chosen.data as Blob).text()).toBe('Name');
  expect(sent.map(({ body }) => body)).toEqual([{}, { clientIds: ['c1'] }]);
});
