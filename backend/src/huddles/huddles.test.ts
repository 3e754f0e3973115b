import type { ChatMessage, Presence } from '@morvela/contract/chat';
import { expect, test } from 'vitest';
import { inFirm } from '../database/database.ts';
import { aFirm } from '../testing/aFirm.ts';
import { openWindow } from '../testing/openWindow.ts';
import { huddles } from './huddleTable.ts';

/** Asha calls Ravi, and another colleague looks on. */
const firmWithRingingCall = async () => {
  const firm = await aFirm();
  const [asha, ravi] = [await firm.person('PARTNER', { name: 'Asha Menon' }), await firm.person()];
  const recipient = { recipientId: ravi.id, recipientType: 'staff', body: 'May I call?' };
  const { threadId } = (await asha.post<ChatMessage>('/chat/messages', recipient)).data;
  const [huddle] = await inFirm(firm, tx =>
    tx
      .insert(huddles)
      .values({
        firmId: firm.id,
        threadId,
        startedByUserId: asha.id,
        participantIds: [asha.id],
        presentIds: [asha.id],
      })
      .returning(),
  );
  return { asha, ravi, colleague: await firm.person(), id: huddle!.id, threadId };
};

test('a call that its caller gives up is missed by the other', async () => {
  const { asha, ravi, colleague, id, threadId } = await firmWithRingingCall();
  const window = await openWindow(ravi);
  const running = { id, threadId, status: 'ACTIVE', participantIds: [asha.id] };
  expect((await ravi.get('/huddles/ringing')).data).toMatchObject([running]);
  expect((await ravi.get(`/huddles/thread/${threadId}`)).data).toMatchObject(running);
  for (const person of [asha, colleague]) expect((await person.get('/huddles/ringing')).data).toEqual([]);
  expect((await ravi.post<Presence[]>('/chat/presence', { userIds: [asha.id] })).data).toMatchObject([
    { status: 'in_huddle', huddleSince: expect.any(String) },
  ]);

  await colleague.post(`/huddles/${id}/leave`);
  await colleague.post(`/huddles/${id}/decline`);
  await ravi.post(`/huddles/${id}/leave`);
  await asha.post(`/huddles/${id}/leave`);
  await asha.post(`/huddles/${id}/leave`);
  await expect(window.hears('huddle-event')).resolves.toMatchObject({
    kind: 'ended',
    reason: 'no_answer',
    huddle: { id, status: 'ENDED' },
  });
  expect((await ravi.get('/notifications?unreadOnly=true')).data[0]).toMatchObject({
    type: 'HUDDLE_MISSED',
    title: 'Missed huddle from Asha Menon',
  });
  expect((await ravi.get(`/huddles/thread/${threadId}`)).data).toBeNull();
  expect((await ravi.get(`/huddles/thread/${threadId}/history`)).data).toMatchObject([
    { id, endReason: 'no_answer', answeredAt: null, endedByUserId: asha.id },
  ]);
  expect((await ravi.get('/chat/threads')).data).toMatchObject([{ latestHuddle: { id } }]);
});

test('declining ends a call for both', async () => {
  const { asha, ravi, id } = await firmWithRingingCall();
  const window = await openWindow(asha);
  await ravi.post(`/huddles/${id}/decline`);
  await expect(window.hears('huddle-event')).resolves.toMatchObject({ kind: 'ended', reason: 'declined' });
  expect((await ravi.get('/notifications')).data).toHaveLength(1);
});
