import type { Client, ClientPortalLogin } from '@morvela/contract/clients';
import { eq } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { acrossFirms } from '../database/database.ts';
import { addDays, todayInIndia } from '../firms/today.ts';
import { aClient, firmAtWork } from '../testing/aTask.ts';
import { clientCredentialReveals } from './clientTable.ts';

let today: string;
beforeEach(() => void (today = todayInIndia()));

test('the register is sorted, filtered and turned by what the clients’ open tasks say', async () => {
  const { firm, client, colleague, assignee, someTasks } = await firmAtWork();
  const [late, later] = await Promise.all([
    aClient(firm, { name: 'Late' }),
    aClient(firm, { name: 'Later' }),
  ]);
  await aClient(firm, { name: 'Idle', type: 'INDIVIDUAL', groupName: 'Family' });
  const forClient = ({ id, name }: typeof late, days: number) => ({
    clientId: id,
    clientName: name,
    dueDay: addDays(today, days),
  });
  await someTasks(
    forClient(late, -3),
    forClient(late, 5),
    forClient(later, 4),
    { ...forClient(later, -9), status: 'CLOSED' },
    forClient(client, 1),
  );
  const list = async (query: string) => {
    const { data, meta } = await colleague.get<Client[]>(`/clients?${query}`);
    return { names: data.map(({ name }) => name).join(', '), total: meta.total, data };
  };
  const cases = {
    '': 'Idle, Late, Later, Mehta Textiles',
    'sortOrder=desc': 'Mehta Textiles, Later, Late, Idle',
    'sortBy=deadline': 'Late, Mehta Textiles, Later, Idle',
    'sortBy=deadline&sortOrder=desc': 'Later, Mehta Textiles, Late, Idle',
    'sortBy=activeTasks&sortOrder=desc&limit=1': 'Late',
    'limit=3&page=2': 'Mehta Textiles',
    'limit=3&page=9': 'Mehta Textiles',
    'deadline=overdue': 'Late',
    'deadline=upcoming': 'Later, Mehta Textiles',
    'activeTasks=none': 'Idle',
    'type=INDIVIDUAL': 'Idle',
    'groupName=Family': 'Idle',
    'noGroup=true': 'Late, Later, Mehta Textiles',
    'assignedToUserId=unassigned&search=late': 'Late, Later',
    [`assignedToUserId=${assignee.id}`]: '',
  };
  for (const [query, names] of Object.entries(cases))
    expect({ query, ...(await list(query)) }).toMatchObject({ query, names });
  const [first] = (await list('sortBy=deadline')).data;
  expect(first).toMatchObject({
    activeTaskCount: 2,
    nearestDueDate: expect.stringContaining(addDays(today, -3)),
  });
  expect(first?.riskLevel).toBe('HIGH');
});

test('a client’s open tasks are counted right when several people add and close them at once', async () => {
  const { client, colleague, author, someTasks } = await firmAtWork();
  const tasks = await someTasks({}, {}, {});
  const add = (index: number) =>
    author.post('/tasks', {
      title: `Return ${index}`,
      priority: 'HIGH',
      clientId: client.id,
      isChargeable: false,
    });
  const close = ({ id }: { id: string }) => colleague.delete(`/tasks/${id}`);
  await Promise.all([...Array.from({ length: 8 }, (_, index) => add(index)), ...tasks.slice(1).map(close)]);
  const { data: open } = await colleague.get<unknown[]>(`/tasks?clientId=${client.id}&excludeClosed=true`);
  const { data } = await colleague.get<Client>(`/clients/${client.id}`);
  expect(data.activeTaskCount).toBe(open.length);
  expect(open.length).toBeGreaterThan(0);
});

test('two people who edit one client at once both keep their change', async () => {
  const { firm, client, colleague, author, outsider } = await firmAtWork();
  const path = `/clients/${client.id}`;
  const changes = [
    { portalProfiles: { GST: { 'Taxpayer Type': 'Regular' } } },
    { portalProfiles: { GST: { 'Trade Name': 'Mehta' }, INCOME_TAX: { Status: 'Firm' } } },
    { city: 'Pune', groupName: 'Family' },
    { assignedToUserId: author.id },
    { gstin: '27aaacm1234c1z5' },
  ];
  await Promise.all(changes.map(change => colleague.put(path, change)));
  const { data } = await colleague.get<Client>(path);
  expect(data).toMatchObject({
    name: client.name,
    city: 'Pune',
    groupName: 'Family',
    gstin: '27AAACM1234C1Z5',
    assignedTo: { id: author.id },
    portalProfiles: {
      GST: { 'Taxpayer Type': 'Regular', 'Trade Name': 'Mehta' },
      INCOME_TAX: { Status: 'Firm' },
    },
  });
  const cleared = await colleague.put<Client>(path, { groupName: '', assignedToUserId: null });
  expect(cleared.data).not.toHaveProperty('groupName');
  expect(cleared.data).not.toHaveProperty('assignedTo');

  const own = await aClient(firm, { name: 'Apte Foods', createdByUserId: outsider.id });
  expect(await outsider.put(`/clients/${own.id}`, { city: 'Pune' })).toMatchObject({ status: 403 });
  // Edits clients, but sees only those of their own.
  expect(await author.put(`/clients/${own.id}`, { city: 'Pune' })).toMatchObject({ status: 404 });
});

test('a portal password is shown to whoever may see it, and each look stays on record', async () => {
  const { client, colleague, outsider } = await firmAtWork();
  const path = `/clients/${client.id}/credentials`;
  const save = (login: object) => colleague.put(path, { portalType: 'GST', username: 'mehta27', ...login });
  expect(await save({})).toMatchObject({ status: 400 });
  await save({ password: ' first ' });
  await save({ username: 'mehta28' });
  const { data } = await colleague.get<{ id: string }[]>(path);
  expect(data).toMatchObject([{ username: 'mehta28' }]);
  const reveal = `${path}/${data[0]?.id}/reveal`;
  expect((await colleague.post(reveal)).data).toEqual({ password: ' first ' });
  expect(await outsider.post(reveal)).toMatchObject({ status: 403 });
  const looks = await acrossFirms(tx =>
    tx.select().from(clientCredentialReveals).where(eq(clientCredentialReveals.clientId, client.id)),
  );
  expect(looks).toMatchObject([{ userId: colleague.id, portalType: 'GST', username: 'mehta28' }]);
});

test('a client without a password of their own gets a new temporary one', async () => {
  const { firm, colleague } = await firmAtWork();
  const client = await aClient(firm, { name: 'Apte Foods', email: 'apte@example.in' });
  const renew = () =>
    colleague.post<{ credentials: ClientPortalLogin }>(`/clients/${client.id}/regenerate-password`);
  const [first, second] = [await renew(), await renew()];
  expect(second.data.credentials.email).toBe('apte@example.in');
  expect(second.data.credentials.password).not.toBe(first.data.credentials.password);
});
