import { expect, test } from 'vitest';
import { firmAtWork } from '../testing/aTask.ts';

test('the assignee asks, and the author or a managing partner decides', async () => {
  const { managingPartner, author, assignee, colleague, outsider, aTask } = await firmAtWork();
  const { id } = await aTask();
  const ask = () => assignee.post(`/tasks/${id}/reassignment-request`, { reason: 'On leave next week' });
  const request = `/tasks/${id}/reassignment-request`;

  expect((await author.post(request, { reason: 'Too busy' })).status).toBe(403);
  expect((await ask()).data.reassignmentRequest).toMatchObject({
    status: 'PENDING',
    requestedByUserId: assignee.id,
    requestedByName: 'Test CA_EMPLOYEE',
    reason: 'On leave next week',
  });
  expect((await ask()).status).toBe(409);
  for (const person of [author, managingPartner])
    expect((await person.get('/notifications')).data).toMatchObject([
      { type: 'TASK_REASSIGNMENT_REQUESTED' },
    ]);
  expect((await managingPartner.get('/tasks?reassignmentPending=true')).data).toMatchObject([{ id }]);

  // The one who asks withdraws the request but does not decide it; for those who decide it is the other way round.
  expect((await assignee.post(`${request}/reject`, {})).status).toBe(403);
  expect((await colleague.post(`${request}/reject`, {})).status).toBe(403);
  expect((await author.post(`${request}/cancel`)).status).toBe(403);
  expect(
    (await author.post(`${request}/reject`, { rejectReason: 'Nobody else is free' })).data,
  ).toMatchObject({
    assignedToUserId: assignee.id,
    reassignmentRequest: null,
  });
  await ask();
  expect((await assignee.post(`${request}/cancel`)).data.reassignmentRequest).toBeNull();
  await ask();
  const { data } = await managingPartner.put(`/tasks/${id}`, { assignedToUserId: outsider.id });
  expect(data).toMatchObject({ assignedToUserId: outsider.id, reassignmentRequest: null });

  // Whoever gave the task away no longer sees it; whoever got it does.
  expect((await assignee.get(`/tasks/${id}`)).status).toBe(404);
  const { data: history } = await outsider.get(`/tasks/${id}/history`);
  expect(history.slice(0, 4)).toMatchObject([
    { action: 'REASSIGNED', newState: { assigneeName: 'Test STAFF' } },
    { action: 'REASSIGNMENT_REQUESTED', newState: { reason: 'On leave next week' } },
    { action: 'REASSIGNMENT_REQUEST_CANCELLED' },
    { action: 'REASSIGNMENT_REQUESTED' },
  ]);
});

test('closing a task ends the request to reassign it', async () => {
  const { author, assignee, aTask } = await firmAtWork();
  const { id } = await aTask({ status: 'COMPLETED', reassignmentRequestedByUserId: assignee.id });
  const { data } = await author.patch(`/tasks/${id}/status`, { status: 'CLOSED' });
  expect(data).toMatchObject({ status: 'CLOSED', reassignmentRequest: null });
});

test('tasks go to active people who are not more senior, by whoever may give them away', async () => {
  const { firm, managingPartner, reviewer, author, assignee, colleague, outsider, aTask } =
    await firmAtWork();
  const suspended = await firm.person('STAFF', { status: 'SUSPENDED' });
  const { id } = await aTask();
  const give = async (person: typeof author, to: string | null) =>
    (await person.put(`/tasks/${id}`, { assignedToUserId: to })).status;

  expect(await give(colleague, outsider.id)).toBe(403);
  expect(await give(author, reviewer.id)).toBe(403);
  expect(await give(author, suspended.id)).toBe(400);
  expect(await give(author, author.id)).toBe(200);
  expect(await give(managingPartner, null)).toBe(200);
  const { data } = await managingPartner.put(`/tasks/${id}`, { assignedToUserId: assignee.id });
  expect(data.reportedToUserId).toBe(reviewer.id);
});
