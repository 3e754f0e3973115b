import type { FirmUser } from '@morvela/contract/users';
import { expect, test } from 'vitest';
import { firmAtWork } from '../testing/aTask.ts';

test('the list of people fits who asks for it, and for what', async () => {
  const { firm, managingPartner, reviewer, assignee, outsider, someTasks } = await firmAtWork();
  await firm.person('STAFF', { name: 'Zoya 100%', status: 'SUSPENDED' });
  await someTasks({}, { status: 'REVIEW' }, { status: 'COMPLETED' }, { status: 'CLOSED' });
  const rolesIn = async (query: string) => {
    const { data, meta } = await managingPartner.get<FirmUser[]>(`/users?${query}`);
    return { roles: data.map(({ roleCode }) => roleCode), total: meta.total, lastPage: meta.lastPage };
  };
  const all = ['MANAGING_PARTNER', 'PARTNER', 'PARTNER', 'CA_EMPLOYEE', 'CA_EMPLOYEE', 'STAFF'];
  expect((await rolesIn('limit=100&includePartners=true')).roles).toEqual(all);
  expect((await rolesIn('limit=100')).roles).toEqual(all.slice(3));
  expect(await rolesIn('page=2&limit=4&includeInactive=true')).toEqual({
    roles: ['CA_EMPLOYEE', 'STAFF', 'STAFF'],
    total: 7,
    lastPage: 2,
  });
  expect((await rolesIn('page=1&isActive=false&search=0%25%20zoya')).total).toBe(1);

  const own = `/users?userId=${assignee.id}&includePartners=true`;
  const { data: seenByPartner } = await managingPartner.get<FirmUser[]>(own);
  expect(seenByPartner).toMatchObject([
    { reportsToUserId: reviewer.id, activeTasksCount: 2, utilization: 10, grantedPermissions: [] },
  ]);
  expect((await assignee.get(own)).data).toEqual(seenByPartner);
  const { data: seenByStaff } = await outsider.get<FirmUser[]>(own);
  expect(Object.keys(seenByStaff[0] ?? {})).toEqual(
    'userId name email role roleCode rank isActive'.split(' '),
  );
});

test('a search finds nobody by what it does not show', async () => {
  const { firm, managingPartner, outsider } = await firmAtWork();
  const colleague = await firm.person('STAFF', { phone: '9820011299' });
  const found = async (person: typeof outsider) =>
    (await person.get<FirmUser[]>('/users?includePartners=true&search=00112')).data.map(
      ({ userId }) => userId,
    );
  expect(await found(managingPartner)).toEqual([colleague.id]);
  expect(await found(outsider)).toEqual([]);
});

test('who has nobody to choose finds only themselves', async () => {
  const { firm } = await firmAtWork();
  const revokedPermissions = ['tasks:view.assigned', 'tasks:create', 'tasks:update', 'hrms:visitors:manage'];
  const guest = await firm.person('STAFF', { revokedPermissions });
  const { data } = await guest.get<FirmUser[]>('/users?limit=100&includePartners=true');
  expect(data.map(({ userId }) => userId)).toEqual([guest.id]);
});
