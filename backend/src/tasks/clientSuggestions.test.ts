import { expect, test } from 'vitest';
import { aClient, firmAtWork } from '../testing/aTask.ts';

test('only a suggested client that the person knows can be linked', async () => {
  const { firm, client, author, colleague, aTask } = await firmAtWork();
  const [own, hidden] = [
    await aClient(firm, { name: 'Own', assignedToUserId: author.id }),
    await aClient(firm, { name: 'Hidden' }),
  ];
  const clientCandidates = [own, hidden].map(({ id }) => ({ clientId: id, name: '', reason: 'Same phone' }));
  const { id } = await aTask({ clientId: null, clientName: null, sourceRef: { clientCandidates } });
  const link = (clientId: string) => author.post(`/tasks/${id}/link-client`, { clientId });

  expect((await author.get(`/tasks/${id}/client-suggestions`)).data).toEqual([
    { clientId: own.id, name: 'Own', reason: 'Same phone' },
  ]);
  expect((await colleague.get(`/tasks/${id}/client-suggestions`)).data).toHaveLength(2);
  expect((await link(client.id)).status).toBe(400);
  expect((await link(hidden.id)).status).toBe(404);
  expect((await link(own.id)).data).toMatchObject({ clientId: own.id, clientName: 'Own' });
});
