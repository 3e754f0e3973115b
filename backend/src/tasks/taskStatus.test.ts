import type { TaskStatus } from '@morvela/contract/tasks';
import { expect, test } from 'vitest';
import { firmAtWork } from '../testing/aTask.ts';

const CLOSERS = 'managingPartner reviewer author';
const EVERYBODY = 'managingPartner reviewer author assignee colleague';

test('each person moves a task only to where their part in it allows', async () => {
  const { people, someTasks } = await firmAtWork();
  const moves: [from: TaskStatus, to: TaskStatus, by: string][] = [
    ['PENDING', 'IN_PROGRESS', EVERYBODY],
    ['REVIEW', 'PENDING', EVERYBODY],
    ['COMPLETED', 'IN_PROGRESS', EVERYBODY],
    ['IN_PROGRESS', 'COMPLETED', CLOSERS],
    ['REVIEW', 'COMPLETED', CLOSERS],
    ['IN_PROGRESS', 'CLOSED', ''],
    ['COMPLETED', 'CLOSED', CLOSERS],
    ['CLOSED', 'PENDING', ''],
    ['CLOSED', 'NOT_A_TASK', ''],
    // Partners hold the right to set an item aside.
    ['COMPLETED', 'NOT_A_TASK', 'managingPartner reviewer colleague'],
    ['NOT_A_TASK', 'PENDING', 'managingPartner reviewer colleague'],
    ['NOT_A_TASK', 'IN_PROGRESS', ''],
  ];
  const tried = moves.map(async ([from, to]) => {
    const tasks = await someTasks(...Object.keys(people).map(() => ({ status: from })));
    const allowed = await Promise.all(
      Object.entries(people).map(async ([name, person], index) => {
        const path = `/tasks/${tasks[index]?.id}`;
        const { status } = await person.patch(`${path}/status`, { status: to });
        expect([200, 403, 404, 409]).toContain(status);
        const { data } = await people.managingPartner.get(path);
        expect(data.status).toBe(status === 200 ? to : from);
        return status === 200 ? name : '';
      }),
    );
    return [from, to, allowed.filter(Boolean).join(' ')];
  });
  expect(await Promise.all(tried)).toEqual(moves);
});

test('completing needs a client and, where it applies, a UDIN; a second click changes nothing more', async () => {
  const { author, aTask } = await firmAtWork();
  const { id: clientless } = await aTask({ clientId: null, clientName: null });
  const { id } = await aTask({ isUdinApplicable: true });
  const complete = (taskId: string, udinNumber?: string) =>
    author.patch(`/tasks/${taskId}/status`, { status: 'COMPLETED', udinNumber });

  expect(await complete(clientless)).toMatchObject({
    status: 400,
    message: 'Assign a client to this task before completing it.',
  });
  expect(await complete(id)).toMatchObject({
    status: 400,
    message: 'A UDIN number is required to complete this task.',
  });
  expect((await complete(id, '24123456')).message).toContain('Invalid UDIN');

  const clicks = await Promise.all([complete(id, '241234567ABCDEF123'), complete(id, '241234567ABCDEF123')]);
  expect(clicks.map(({ data }) => data.udinNumber)).toEqual(['241234567ABCDEF123', '241234567ABCDEF123']);
  await author.patch(`/tasks/${id}/status`, { status: 'CLOSED' });
  // The answer to closing was lost, and everything is confirmed once more.
  expect(await complete(id)).toMatchObject({ status: 200, data: { status: 'CLOSED' } });
  expect((await author.get(`/tasks/${id}/history`)).data).toMatchObject([
    { action: 'STATUS_CHANGED', newState: { status: 'CLOSED' } },
    { action: 'STATUS_CHANGED', previousState: { status: 'PENDING' }, newState: { status: 'COMPLETED' } },
    { action: 'CREATED' },
  ]);
});
