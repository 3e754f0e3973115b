import { randomUUID } from 'node:crypto';
import type { AssetRecord } from '@morvela/contract/assets';
import type { ChatMessage, ChatRecipient, ChatThread, Presence } from '@morvela/contract/chat';
import { expect, test, vi } from 'vitest';
import { aFirm, type TestPerson } from '../testing/aFirm.ts';
import { openWindow, PATIENCE } from '../testing/openWindow.ts';

const write = (sender: TestPerson, recipient: { id: string }, body: string) =>
  sender.post<ChatMessage>('/chat/messages', { recipientId: recipient.id, recipientType: 'staff', body });

const threadsOf = async (person: TestPerson, search = '') =>
  (await person.get<ChatThread[]>(`/chat/threads${search}`)).data;

const findRecipients = async (person: TestPerson, search: string) => {
  const { data } = await person.get<{ recipients: ChatRecipient[] }>(`/chat/recipients?search=${search}`);
  return data.recipients.map(({ name, type }) => `${name} (${type})`);
};

test('a message reaches both people’s windows and waits to be read', async () => {
  const firm = await aFirm();
  const asha = await firm.person('PARTNER', { name: 'Asha Menon' });
  const [ravi, other] = [await firm.person('STAFF', { name: 'Ravi Shah' }), await firm.person()];
  const [own, theirs] = [await openWindow(asha), await openWindow(ravi)];

  const { data: first } = await write(asha, ravi, 'Is the ledger in?');
  const { data: second } = await write(asha, ravi, '  GSTR-1 too?  ');
  await expect(theirs.hears('new-message')).resolves.toEqual(first);
  await expect(own.hears('new-message')).resolves.toEqual(first);
  expect(await threadsOf(ravi)).toMatchObject([
    {
      id: first.threadId,
      otherParticipant: { id: asha.id, name: 'Asha Menon', type: 'staff', isActive: true },
      latestMessage: { ...second, body: 'GSTR-1 too?' },
      unreadCount: 2,
    },
  ]);
  expect(await threadsOf(asha)).toMatchObject([{ otherParticipant: { id: ravi.id }, unreadCount: 0 }]);
  // One line in the bell for the whole conversation.
  expect((await ravi.get('/notifications?unreadOnly=true')).data).toMatchObject([
    { title: 'New message from Asha Menon', body: 'GSTR-1 too?', linkPath: `/mdm?thread=${first.threadId}` },
  ]);

  const path = `/chat/threads/${first.threadId}`;
  expect((await other.get(`${path}/messages`)).status).toBe(404);
  expect((await other.patch(`${path}/read`)).status).toBe(404);
  await ravi.patch(`${path}/read`);
  await expect(theirs.hears('thread-read')).resolves.toEqual({ threadId: first.threadId });
  expect(await threadsOf(ravi)).toMatchObject([{ unreadCount: 0 }]);
  expect((await ravi.get('/notifications/unread-count')).data.unread).toBe(0);
});

test('two first messages at the same moment begin one thread', async () => {
  const firm = await aFirm();
  const [asha, ravi] = [await firm.person(), await firm.person()];
  const sent = await Promise.all([
    write(asha, ravi, 'Hello'),
    write(ravi, asha, 'Hi'),
    write(asha, ravi, '?'),
  ]);
  expect(new Set(sent.map(({ data }) => data.threadId)).size).toBe(1);
  expect(await threadsOf(asha)).toMatchObject([{ unreadCount: 1 }]);
});

test('messages come in pages; threads by their latest, and by name', async () => {
  const firm = await aFirm();
  const asha = await firm.person();
  const [ravi, meera] = [
    await firm.person('PARTNER', { name: 'Ravi Shah' }),
    await firm.person('PARTNER', { name: 'Meera Rao' }),
  ];
  for (const text of ['1', '2', '3']) await write(ravi, asha, text);
  await write(asha, meera, 'Hello');

  const [, thread] = await threadsOf(asha);
  const pageAfter = async (cursor = '') =>
    (await asha.get<ChatMessage[]>(`/chat/threads/${thread?.id}/messages?limit=2${cursor}`)).data;
  const newest = await pageAfter();
  const older = await pageAfter(`&cursor=${newest[1]?.id}`);
  expect([...newest, ...older].map(({ body }) => body)).toEqual(['3', '2', '1']);

  expect(await threadsOf(asha, '?page=2&limit=1')).toEqual([thread]);
  expect(await threadsOf(asha, '?search=rAVI')).toEqual([thread]);
  expect(await threadsOf(asha, '?search=%25')).toEqual([]);
});

test('nobody writes to a deactivated colleague, another firm’s person or themselves', async () => {
  const [firm, otherFirm] = [await aFirm(), await aFirm()];
  const asha = await firm.person();
  const gone = await firm.person('STAFF', { status: 'SUSPENDED' });
  const barred = await firm.person('STAFF', { name: 'Barred', revokedPermissions: ['inbox:view'] });
  expect(await write(asha, gone, 'Hello')).toMatchObject({ status: 409, code: 'USER_INACTIVE' });
  expect(await write(asha, barred, 'Hello')).toMatchObject({
    status: 409,
    message: 'Barred does not have access to messages.',
  });
  expect(await findRecipients(asha, 'barred')).toEqual([]);
  expect((await write(asha, await otherFirm.person(), 'Hello')).status).toBe(404);
  expect((await write(asha, asha, 'Hello')).status).toBe(400);
});

test('a message sent twice after a lost answer arrives once, and its file opens for both people alone', async () => {
  const firm = await aFirm();
  const [asha, ravi, other] = [await firm.person(), await firm.person('STAFF'), await firm.person()];
  const form = new FormData();
  form.append('file', new File(['Ledger'], 'ledger.txt', { type: 'text/plain' }));
  const { data: file } = await asha.post<AssetRecord>('/assets/upload', form);
  const window = await openWindow(ravi);
  const requestId = randomUUID();
  const send = (sender: TestPerson, body = '') =>
    sender.post<ChatMessage>('/chat/messages', {
      recipientId: ravi.id,
      recipientType: 'staff',
      body,
      attachmentIds: [file.id],
      requestId,
    });
  const [first, again] = await Promise.all([send(asha), send(asha)]);
  expect(again.data.id).toBe(first.data.id);
  expect((await send(other)).status).toBe(404);

  const attachment = { id: file.id, fileName: 'ledger.txt' };
  expect((await window.hears('new-message')).attachments).toEqual([{ ...attachment, url: '' }]);
  const { data: messages } = await ravi.get<ChatMessage[]>(`/chat/threads/${first.data.threadId}/messages`);
  expect(messages).toMatchObject([{ body: '', attachments: [attachment] }]);
  expect(await (await fetch(messages[0]!.attachments![0]!.url)).text()).toBe('Ledger');
  expect((await ravi.get(`/chat/messages/${messages[0]!.id}`)).data).toEqual(messages[0]);
  expect((await other.get(`/chat/messages/${messages[0]!.id}`)).status).toBe(404);
  const empty = { recipientId: ravi.id, recipientType: 'staff', body: ' ' };
  expect((await asha.post('/chat/messages', empty)).status).toBe(400);
});

test('people write to colleagues who are here, and to the clients whom they see', async () => {
  const firm = await aFirm();
  const [asha, ravi] = [
    await firm.person('PARTNER', { name: 'Asha Rao' }),
    await firm.person('CA_EMPLOYEE', { name: 'Ravi' }),
  ];
  await firm.person('STAFF', { name: 'Gone Rao', status: 'SUSPENDED' });
  await asha.post('/clients', {
    source: 'MANUAL',
    type: 'COMPANY',
    name: 'Rao Mills',
    email: 'office@rao.example',
    phone: '9876543210',
  });
  expect(await findRecipients(asha, 'R')).toEqual(['Ravi (staff)', 'Rao Mills (client)']);
  expect(await findRecipients(ravi, 'rao')).toEqual(['Asha Rao (staff)']);
});

test('presence follows a person’s devices, and stays within the firm', async () => {
  const [firm, otherFirm] = [await aFirm(), await aFirm()];
  const [asha, ravi, stranger] = [await firm.person(), await firm.person(), await otherFirm.person()];
  await openWindow(stranger);
  const statusOfRavi = async () => {
    const asked = { userIds: [ravi.id, stranger.id], fresh: true };
    const { data } = await asha.post<Presence[]>('/chat/presence', asked);
    expect(data).toHaveLength(1);
    return data[0]?.status;
  };
  expect(await statusOfRavi()).toBe('offline');
  const laptop = await openWindow(ravi, 'away');
  expect(await statusOfRavi()).toBe('away');
  const phone = await openWindow(ravi);
  expect(await statusOfRavi()).toBe('online');
  phone.socket.close();
  await vi.waitFor(async () => expect(await statusOfRavi()).toBe('away'), PATIENCE);
  laptop.socket.send('{"action":"presence","data":{"state":"active"}}');
  await vi.waitFor(async () => expect(await statusOfRavi()).toBe('online'), PATIENCE);
});
