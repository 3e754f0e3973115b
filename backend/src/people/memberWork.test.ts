import type { Client } from '@morvela/contract/clients';
import type { TaskDto } from '@morvela/contract/tasks';
import { expect, test } from 'vitest';
import { aClient, firmAtWork } from '../testing/aTask.ts';

test('a member’s work is open to whoever looks after people, and to themselves', async () => {
  const { firm, managingPartner, assignee, outsider, someTasks } = await firmAtWork();
  await aClient(firm, { name: 'Rao Exports', assignedToUserId: assignee.id });
  await someTasks(
    { title: 'Later', dueDay: '2027-03-01' },
    { title: 'Sooner', dueDay: '2027-02-01', status: 'REVIEW' },
    { title: 'Closed', dueDay: '2027-02-01', status: 'CLOSED' },
    { title: 'Done', dueDay: '2027-03-01', status: 'COMPLETED' },
    { title: 'Chatter', status: 'NOT_A_TASK' },
    { title: 'Of another', assignedToUserId: outsider.id },
  );
  for (const viewer of [managingPartner, assignee]) {
    const titles = async (active: boolean) =>
      (await viewer.get<TaskDto[]>(`/users/${assignee.id}/tasks?active=${active}`)).data.map(
        ({ title }) => title,
      );
    expect(await titles(true)).toEqual(['Sooner', 'Later']);
    expect(await titles(false)).toEqual(['Done', 'Closed']);
    expect((await viewer.get<Client[]>(`/users/${assignee.id}/clients`)).data).toMatchObject([
      { name: 'Rao Exports' },
    ]);
  }
  for (const work of ['tasks', 'clients'])
    expect((await outsider.get(`/users/${assignee.id}/${work}`)).status).toBe(403);
});
