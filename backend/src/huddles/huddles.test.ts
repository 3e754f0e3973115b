import type { ChatMessage, Presence } from '@morvela/contract/chat';
import type { JoinBundle } from '@morvela/contract/huddles';
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { inFirm } from '../database/database.ts';
import { aFirm, type TestPerson } from '../testing/aFirm.ts';
import { openWindow } from '../testing/openWindow.ts';
import { members } from '../users/userTables.ts';
import { checkCallToken } from './callDoor.ts';

const threadOf = async (from: TestPerson, to: TestPerson) => {
  const recipient = { recipientId: to.id, recipientType: 'staff', body: 'May I call?' };
  return (await from.post<ChatMessage>('/chat/messages', recipient)).data.threadId;
};

const call = (from: TestPerson, threadId: string, more = {}) =>
  from.post<JoinBundle>('/huddles', { threadId, ...more });

const deactivate = ({ id, firmId }: TestPerson) =>
  inFirm({ firmId }, tx => tx.update(members).set({ status: 'SUSPENDED' }).where(eq(members.userId, id)));

/** Asha calls Ravi, and another colleague looks on. */
const firmWithRingingCall = async () => {
  const firm = await aFirm();
  const asha = await firm.person('PARTNER', { name: 'Asha Menon' });
  const ravi = await firm.person('PARTNER', { name: 'Ravi Iyer' });
  const threadId = await threadOf(asha, ravi);
  const { huddle, token } = (await call(asha, threadId)).data;
  return { firm, asha, ravi, colleague: await firm.person(), id: huddle.id, threadId, token };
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

test('an answered call is one for both, whoever pressed first, and at any of their devices', async () => {
  const { asha, ravi, id, threadId } = await firmWithRingingCall();
  const window = await openWindow(asha);
  // Ravi presses "Start huddle" before his window rings.
  const answer = await call(ravi, threadId);
  expect(answer.data.huddle).toMatchObject({ id, participantIds: [asha.id, ravi.id] });
  await expect(window.hears('huddle-event')).resolves.toMatchObject({ kind: 'started', huddle: { id } });
  // Too late for either.
  await ravi.post(`/huddles/${id}/decline`);
  await ravi.post(`/huddles/${id}/ring-out`);
  expect((await asha.post(`/huddles/${id}/join`, {})).data.huddle.status).toBe('ACTIVE');
  await asha.post(`/huddles/${id}/leave`);
  expect((await ravi.get(`/huddles/thread/${threadId}`)).data).toMatchObject({ id });
  await ravi.post(`/huddles/${id}/leave`);
  expect((await ravi.get(`/huddles/thread/${threadId}/history`)).data).toMatchObject([
    { id, endReason: null, answeredAt: expect.any(String), endedByUserId: ravi.id },
  ]);
  expect((await asha.post(`/huddles/${id}/join`, {})).status).toBe(409);
});

test('a call that rang for long enough is missed, and nobody is said to have ended it', async () => {
  const { asha, ravi, id, threadId } = await firmWithRingingCall();
  await ravi.post(`/huddles/${id}/ring-out`);
  expect((await asha.get(`/huddles/thread/${threadId}/history`)).data).toMatchObject([
    { endReason: 'no_answer', endedByUserId: null },
  ]);
  expect((await ravi.get('/notifications?unreadOnly=true')).data[0]).toMatchObject({
    title: 'Missed huddle from Asha Menon',
  });
});

test('a person has one call at a time', async () => {
  const { asha, ravi, colleague, id, threadId } = await firmWithRingingCall();
  await ravi.post(`/huddles/${id}/join`, {});
  const [toRavi, toAsha] = [await threadOf(colleague, ravi), await threadOf(asha, colleague)];
  const window = await openWindow(ravi);
  expect(await call(colleague, toRavi)).toMatchObject({
    status: 409,
    code: 'CALLEE_BUSY',
    message: 'Ravi Iyer is in another huddle',
  });
  await expect(window.hears('huddle-event')).resolves.toMatchObject({ kind: 'ended', reason: 'busy' });
  expect((await ravi.get(`/huddles/thread/${toRavi}/history`)).data).toMatchObject([{ endReason: 'busy' }]);
  // Whoever begins another call has left the one before.
  expect((await call(asha, toAsha)).status).toBe(200);
  await ravi.post(`/huddles/${id}/leave`);
  expect((await ravi.get(`/huddles/thread/${threadId}`)).data).toBeNull();
});

test('a person has one call at a time over all their firms, and another firm learns no more than that', async () => {
  const { ravi, id, threadId, token } = await firmWithRingingCall();
  await ravi.post(`/huddles/${id}/join`, {});
  const other = await aFirm();
  const meera = await other.person();
  const { email } = ravi;
  const ravisOther = await other.person('PARTNER', { name: 'Ravi Iyer', email });
  const toRavi = await threadOf(meera, ravisOther);
  expect(await call(meera, toRavi)).toMatchObject({ status: 409, code: 'CALLEE_BUSY' });
  const { data: presence } = await meera.post<Presence[]>('/chat/presence', { userIds: [ravi.id] });
  expect(presence).toEqual([{ userId: ravi.id, status: 'in_huddle' }]);

  const { token: ravis } = (await ravi.post<JoinBundle>(`/huddles/${id}/join`, {})).data;
  const { data: begun } = await call(ravisOther, toRavi);
  await expect(checkCallToken(ravis)).rejects.toThrow('ended');
  await expect(checkCallToken(begun.token)).resolves.toMatchObject({ grants: { sub: ravi.id } });
  // Asha is still in the first one.
  await expect(checkCallToken(token)).resolves.toBeTruthy();
  expect((await ravi.get(`/huddles/thread/${threadId}`)).data).toMatchObject({ id });
});

test('a token admits its person to their call, while both last', async () => {
  const { firm, asha, ravi, colleague, id, token } = await firmWithRingingCall();
  await expect(checkCallToken(token)).resolves.toMatchObject({
    grants: { sub: asha.id },
    roomName: `${firm.id}.${id}`,
  });
  expect((await colleague.post(`/huddles/${id}/join`, {})).status).toBe(404);
  const { token: ravis } = (await ravi.post(`/huddles/${id}/join`, {})).data;
  await deactivate(ravi);
  await expect(checkCallToken(ravis)).rejects.toThrow('deactivated');
  await asha.post(`/huddles/${id}/end`);
  await expect(checkCallToken(token)).rejects.toThrow('ended');
  await expect(checkCallToken(`${token}x`)).rejects.toThrow('no valid token');
});

test('only active colleagues can be called, and only where the firm allows it', async () => {
  const firm = await aFirm();
  const [asha, ravi] = [await firm.person(), await firm.person()];
  const threadId = await threadOf(asha, ravi);
  const overrides = { grantedPermissions: [], revokedPermissions: ['inbox:huddle:use'] };
  await asha.put(`/users/${ravi.id}/permissions`, overrides);
  expect(await call(asha, threadId)).toMatchObject({ status: 409, message: expect.stringMatching(/access/) });
  await deactivate(ravi);
  expect(await call(asha, threadId)).toMatchObject({ status: 409, code: 'USER_INACTIVE' });
  await asha.put('/huddles/settings', { huddlesEnabled: false });
  expect(await call(asha, threadId)).toMatchObject({ status: 403, code: 'HUDDLES_OFF' });
});
