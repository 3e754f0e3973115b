import { TASK_SORT_FIELDS, type TaskDto } from '@morvela/contract/tasks';
import { beforeEach, expect, test } from 'vitest';
import { addDays, todayInIndia } from '../firms/today.ts';
import { aClient, firmAtWork } from '../testing/aTask.ts';

let today: string;
beforeEach(() => void (today = todayInIndia()));

test('people see the tasks that they have a part in, and partners see all', async () => {
  const { firm, people, outsider, someTasks } = await firmAtWork();
  await someTasks(
    { title: 'Of others' },
    { title: 'Given', assignedToUserId: outsider.id },
    { title: 'Reviewed', reportedToUserId: outsider.id, status: 'CLOSED' },
    { title: 'Written', createdByUserId: outsider.id },
  );
  const titles = async (person: typeof outsider, path: string) =>
    (await person.get<TaskDto[]>(path)).data.map(({ title }) => title);
  expect(await titles(outsider, '/tasks')).toEqual(['Written', 'Reviewed', 'Given']);
  expect(await titles(outsider, '/tasks?search=of')).toEqual([]);
  expect((await outsider.get('/tasks/kanban')).meta.total).toBe(3);
  expect(await titles(people.colleague, '/tasks')).toHaveLength(4);

  const { data: all } = await people.colleague.get('/tasks?search=Of+others');
  const hidden = `/tasks/${all[0].id}`;
  for (const path of ['', '/history', '/comments', '/attachments', '/source', '/client-suggestions'])
    expect((await outsider.get(hidden + path)).status).toBe(404);
  const other = await (await firmAtWork()).firm.person('MANAGING_PARTNER');
  expect(other.firmId).not.toBe(firm.id);
  expect((await other.get(hidden)).status).toBe(404);
});

test('every sort has one order, which its pages follow from either end', async () => {
  const { firm, managingPartner, client, someTasks } = await firmAtWork();
  const other = await aClient(firm, { name: 'Apte Foods' });
  const statuses = ['PENDING', 'REVIEW', 'CLOSED', 'COMPLETED'] as const;
  await someTasks(
    ...Array.from({ length: 23 }, (_, index) => ({
      title: `Task ${String.fromCodePoint(97 + ((index * 7) % 26))}`,
      status: statuses[index % 4],
      closedAt: index % 4 === 2 ? new Date(Date.now() - index * 1000) : null,
      priority: index % 3 ? ('LOW' as const) : ('CRITICAL' as const),
      category: index % 5 ? ('GST' as const) : null,
      dueDay: index % 6 ? addDays(today, (index * 5) % 11) : null,
      clientId: index % 2 ? client.id : other.id,
      clientName: index % 2 ? client.name : other.name,
    })),
  );
  for (const sortBy of TASK_SORT_FIELDS)
    for (const sortOrder of ['asc', 'desc']) {
      const list = (more: string) =>
        managingPartner.get<TaskDto[]>(`/tasks?sortBy=${sortBy}&sortOrder=${sortOrder}&${more}`);
      const { data: whole } = await list('limit=100');
      const pages = await Promise.all([1, 2, 3, 4, 5].map(page => list(`limit=5&page=${page}`)));
      const ids = pages.flatMap(({ data }) => data.map(({ id }) => id));
      expect(ids, `${sortBy} ${sortOrder}`).toEqual(whole.map(({ id }) => id));
    }
  // Tasks without a day come last, whichever way the others go.
  for (const sortOrder of ['asc', 'desc']) {
    const { data } = await managingPartner.get<TaskDto[]>(
      `/tasks?sortBy=dueDate&sortOrder=${sortOrder}&limit=23`,
    );
    expect(data.findIndex(({ dueDate }) => !dueDate)).toBe(19);
  }
  const beyond = await managingPartner.get('/tasks?page=99&limit=5&search=task');
  expect(beyond.meta).toEqual({ total: 23, page: 5, limit: 5, lastPage: 5 });
  expect(beyond.data).toHaveLength(3);
});

test('the most urgent tasks come first, and what is done last', async () => {
  const { managingPartner, someTasks } = await firmAtWork();
  await someTasks(
    { title: 'Done late', dueDay: addDays(today, -9), status: 'COMPLETED' },
    { title: 'Whenever', priority: 'CRITICAL' },
    { title: 'Today', dueDay: today, priority: 'LOW' },
    { title: 'Today, critical', dueDay: today, priority: 'CRITICAL', status: 'REVIEW' },
    { title: 'Overdue', dueDay: addDays(today, -1), priority: 'LOW' },
  );
  const { data } = await managingPartner.get<TaskDto[]>('/tasks?sortBy=urgency');
  const titles = data.map(({ title }) => title);
  expect(titles).toEqual(['Overdue', 'Today, critical', 'Today', 'Whenever', 'Done late']);
});

test('filters and searches find what their words say', async () => {
  const { managingPartner, someTasks } = await firmAtWork();
  await someTasks(
    { title: 'Late GSTR-3B for July', dueDay: addDays(today, -1), category: 'GST' },
    { title: 'Late but done', dueDay: addDays(today, -1), status: 'COMPLETED' },
    { title: '100% due today_now', dueDay: today, priority: 'CRITICAL' },
    { title: 'Soon: \u095c', dueDay: addDays(today, 2), source: 'EMAIL' },
    { title: 'Closed', status: 'CLOSED' },
    { title: 'Spam', status: 'NOT_A_TASK' },
  );
  const found = async (query: string) => {
    const { data } = await managingPartner.get<TaskDto[]>(`/tasks?sortBy=taskNumber&${query}`);
    return data.map(({ taskNumber }) => Number(taskNumber?.slice(2)));
  };
  expect(await found('overdue=true')).toEqual([1]);
  expect(await found('status=OVERDUE&status=CLOSED')).toEqual([1, 5]);
  expect(await found('excludeClosed=true')).toEqual([1, 2, 3, 4]);
  expect(await found('category=GST&category=TDS')).toEqual([1]);
  expect(await found('priority=CRITICAL')).toEqual([3]);
  expect(await found('source=EMAIL')).toEqual([4]);
  expect(await found('search=july+gstr')).toEqual([1]);
  expect(await found('search=T-4')).toEqual([4]);
  expect(await found('search=0%25')).toEqual([3]);
  expect(await found('search=y_n')).toEqual([3]);
  expect(await found('search=%25')).toEqual([3]);
  // The same letter, written as two characters.
  expect(await found('search=\u0921\u093c')).toEqual([4]);

  const { data } = await managingPartner.get<TaskDto[]>('/tasks?sortBy=taskNumber');
  const labels = data.map(({ dueDateLabel }) => dueDateLabel);
  expect(labels).toEqual(['Overdue', null, 'Due Today', 'Upcoming 2 Days', null, null]);
});

test('a board has a column for each status, and each goes on by itself', async () => {
  const { managingPartner, someTasks } = await firmAtWork();
  await someTasks(
    ...[3, 1, 2].map(days => ({ title: `In ${days}`, dueDay: addDays(today, days) })),
    { title: 'Spam', status: 'NOT_A_TASK' },
    { title: 'Done', status: 'COMPLETED' },
  );
  const first = await managingPartner.get('/tasks/kanban?limit=2');
  expect(Object.keys(first.data.columns)).toEqual([
    'PENDING',
    'IN_PROGRESS',
    'REVIEW',
    'COMPLETED',
    'CLOSED',
  ]);
  expect(first.meta).toEqual({ total: 4, perColumnLimit: 2 });
  expect(first.data.columns.PENDING).toMatchObject({
    total: 3,
    page: 1,
    hasMore: true,
    items: [{ title: 'In 1' }, { title: 'In 2' }],
  });
  const { data } = await managingPartner.get('/tasks/kanban?limit=2&status=PENDING&page=2');
  expect(data.columns).toMatchObject({ PENDING: { page: 2, hasMore: false, items: [{ title: 'In 3' }] } });
});

test('a calendar has every task of its days, or one for each day that has any', async () => {
  const { managingPartner, someTasks } = await firmAtWork();
  const due = (title: string, days: number, more = {}) => ({ title, dueDay: addDays(today, days), ...more });
  await someTasks(
    ...Array.from({ length: 120 }, (_, index) => due(`Return ${index}`, 1)),
    due('Closed', 2, { status: 'CLOSED' }),
    due('Spam', 2, { status: 'NOT_A_TASK' }),
    due('Later', 8),
  );
  const week = `dueFrom=${today}&dueTo=${addDays(today, 6)}`;
  const all = await managingPartner.get<TaskDto[]>(`/tasks/calendar?${week}`);
  expect(all.data).toHaveLength(121);
  expect(all.meta).toEqual({ total: 121 });
  const days = await managingPartner.get<TaskDto[]>(`/tasks/calendar?${week}&onePerDay=true`);
  expect(days.data.map(({ title }) => title)).toEqual(['Return 0', 'Closed']);
});
