import type { TaskDto } from '@morvela/contract/tasks';
import { expect, test } from 'vitest';
import { acrossFirms } from '../database/database.ts';
import { inboxAttachments, inboxMessages } from '../inbox/inboxTables.ts';
import { aClient, firmAtWork } from '../testing/aTask.ts';

const PRIORITY = { priority: 'HIGH' };

test('a new task knows its author, reviewer and day', async () => {
  const { colleague, assignee, reviewer, client } = await firmAtWork();
  const { data } = await colleague.post<TaskDto>('/tasks', {
    ...PRIORITY,
    title: '  GSTR-9 for FY 2025-26 ',
    clientId: client.id,
    assignedToUserId: assignee.id,
    dueDate: '2027-04-20T00:00:00.000Z',
  });
  expect(data).toMatchObject({
    taskNumber: 'T-1',
    title: 'GSTR-9 for FY 2025-26',
    status: 'PENDING',
    dueDate: '2027-04-20T00:00:00.000Z',
    clientName: client.name,
    createdByUserId: colleague.id,
    reportedToUserId: reviewer.id,
    is_owner: true,
    isChargeable: true,
    source: 'MANUAL',
    isAiGenerated: false,
  });
  expect(await colleague.post('/tasks', { ...PRIORITY, title: '  ' })).toMatchObject({
    status: 400,
    message: 'Task title is required',
  });
  const { data: pasted } = await colleague.post<TaskDto>('/tasks', {
    ...PRIORITY,
    title: 'GST\u0000R-1 \ud83d',
  });
  expect(pasted.title).toBe('GSTR-1 \ufffd');
});

test('numbers have no gaps and no doubles when everybody creates tasks at once', async () => {
  const { people } = await firmAtWork();
  // Every tenth is refused, and must not use up a number.
  const answers = await Promise.all(
    Object.values(people).flatMap(person =>
      Array.from({ length: 10 }, (_, index) =>
        person.post('/tasks', {
          ...PRIORITY,
          title: `Task ${index}`,
          ...(index === 0 && { rateCardId: '00000000-0000-4000-8000-000000000000' }),
        }),
      ),
    ),
  );
  const numbers = answers.flatMap(({ status, data }) => (status === 200 ? [data.taskNumber] : []));
  expect(numbers).toHaveLength(54);
  expect(new Set(numbers)).toEqual(new Set(Array.from({ length: 54 }, (_, index) => `T-${index + 1}`)));
});

test('two quick clicks make one task; whoever asks for something else gets another one', async () => {
  const { author, reviewer } = await firmAtWork();
  const create = (person: typeof author, other = {}) =>
    person.post('/tasks', { ...PRIORITY, title: 'Once', ...other });
  const [first, second, colleagues] = await Promise.all([create(author), create(author), create(reviewer)]);
  expect(second.data).toEqual(first.data);
  expect(colleagues.data.id).not.toBe(first.data.id);
  expect((await reviewer.get('/tasks')).meta.total).toBe(2);
  await author.delete(`/tasks/${first.data.id}`);
  expect((await create(author)).data.taskNumber).toBe('T-3');
  expect((await create(author, { isChargeable: false })).data.taskNumber).toBe('T-4');
});

test('a client must be active and known to whoever names it', async () => {
  const { firm, author, managingPartner, client } = await firmAtWork();
  const closed = await aClient(firm, { name: 'Closed Traders', isActive: false });
  const create = (person: typeof author, clientId: string) =>
    person.post('/tasks', { ...PRIORITY, title: 'Return', clientId });
  expect((await create(managingPartner, closed.id)).message).toBe('Cannot assign task to an inactive client');
  expect((await create(author, client.id)).status).toBe(404);
  await create(managingPartner, client.id);
});

test('a message becomes one task, which shows it to people without access to the inbox', async () => {
  const { firm, author, assignee, outsider, reviewer } = await firmAtWork();
  const messageId = 'acc-1-2-3-4-5-message';
  const sourceRef = { kind: 'EMAIL', messageId };
  await acrossFirms(async tx => {
    const ids = { firmId: firm.id, messageId };
    await tx.insert(inboxMessages).values({
      firmId: firm.id,
      id: messageId,
      channel: 'email',
      sender: 'accounts@mehta.example',
      subject: 'GST notice',
      body: 'Please help',
      sentAt: new Date(),
    });
    await tx
      .insert(inboxAttachments)
      .values({ ...ids, id: 'a/1', filename: 'notice.pdf', size: 3, content: Buffer.from('PDF') });
  });
  const convert = (person: typeof author, title: string) =>
    person.post('/tasks', { ...PRIORITY, title, source: 'EMAIL', sourceRef, assignedToUserId: outsider.id });

  expect((await convert(outsider, 'Peek')).status).toBe(403);
  const answers = await Promise.all([convert(author, 'Reply'), convert(reviewer, 'Answer it')]);
  expect(new Set(answers.map(({ status }) => status))).toEqual(new Set([200, 409]));
  const task = answers.find(({ status }) => status === 200)?.data as TaskDto;
  expect(answers.find(({ status }) => status === 409)?.message).toBe(
    'This message has already been made into task T-1.',
  );

  expect((await outsider.get(`/tasks/${task.id}/source`)).data).toMatchObject({
    kind: 'EMAIL',
    subject: 'GST notice',
    attachments: [{ id: 'a/1', filename: 'notice.pdf', size: 3 }],
  });
  expect((await outsider.get(`/tasks/${task.id}/source/attachments/a%2F1`)).data).toBe('PDF');
  const links = (person: typeof author) =>
    person.post('/tasks/source-links', { messageIds: [messageId, 'other'] });
  expect((await links(reviewer)).data).toEqual({ [messageId]: { taskId: task.id, taskNumber: 'T-1' } });
  expect((await links(assignee)).data).toEqual({});
});
