import {
  type AssistantMemory,
  SAVED_CHAT_UNAVAILABLE,
  type SavedChatList,
  type SavedChatMessages,
} from '@morvela/contract/assistant';
import { and, eq, sql } from 'drizzle-orm';
import { randomUUID } from 'node:crypto';
import { inspect } from 'node:util';
import { expect, test, vi } from 'vitest';
import { acrossFirms } from '../database/database.ts';
import { aFirm, type TestPerson } from '../testing/aFirm.ts';
import { aLanguageModel } from '../testing/aLanguageModel.ts';
import { answerIn, ask } from '../testing/askAssistant.ts';
import { firmAtWork } from '../testing/aTask.ts';
import { openWindow, PATIENCE } from '../testing/openWindow.ts';
import { members } from '../users/userTables.ts';
import { endAllTurns } from './runningTurns.ts';

const chatsOf = async (person: TestPerson) =>
  (await person.get('/agentic/chat/list?limit=2')) as unknown as SavedChatList;
const messagesOf = async (person: TestPerson, id: string) =>
  (await person.get(`/agentic/chat/${id}/messages`)) as unknown as SavedChatMessages;
const memoryOf = async (person: TestPerson) =>
  (await person.get('/agentic/chat/memory')) as unknown as AssistantMemory;

/** What the backend asks of it fails meanwhile. */
const renameTable = (name: string, newName: string) =>
  acrossFirms(async tx => {
    // Only their owner may rename tables.
    await tx.execute(sql`set local role none`);
    await tx.execute(sql`alter table ${sql.identifier(name)} rename to ${sql.identifier(newName)}`);
  });

test('a saved chat reaches all windows of its person and nobody else', async () => {
  const { reviewer, managingPartner, aTask } = await firmAtWork();
  await aTask({ title: 'GSTR-3B March', priority: 'CRITICAL' });
  const [desk, laptop] = [await openWindow(reviewer), await openWindow(reviewer)];
  const boss = await openWindow(managingPartner);
  const chatId = randomUUID();
  ask(desk, 'Critical tasks', { chat_id: chatId });

  const { frames, text } = await answerIn(laptop, chatId);
  expect(text).toContain('GSTR-3B March');
  expect(frames.map(({ type }) => type)).toContain('ai-chat-status');
  expect(frames[0]?.data).toEqual({ type: 'chat_title', chat_id: chatId, title: 'Critical tasks' });
  expect(boss.frames).toEqual([]);
  expect(await chatsOf(reviewer)).toMatchObject({ chats: [{ chat_id: chatId, title: 'Critical tasks' }] });
  expect((await messagesOf(reviewer, chatId)).messages).toEqual([
    { role: 'user', content: 'Critical tasks' },
    { role: 'assistant', content: text },
  ]);

  expect((await chatsOf(managingPartner)).chats).toEqual([]);
  expect(await messagesOf(managingPartner, chatId)).toMatchObject({ status: 404 });
  await managingPartner.delete(`/agentic/chat/${chatId}`);
  expect((await chatsOf(reviewer)).chats).toHaveLength(1);
});

test('the model is given what was said before: by the backend in a saved chat, by the screens in any other', async () => {
  const person = await (await aFirm()).person();
  const [window, chatId] = [await openWindow(person), randomUUID()];
  const requests = await aLanguageModel(
    [{ content: 'First.' }],
    [{ content: 'Second.' }],
    [{ content: 'Third.' }],
  );
  const file = { fileName: 'a\u2028b.csv', mimeType: 'text/csv', text: 'Rent,35000' };
  ask(window, 'One\0', { chat_id: chatId, attachments: [file] });
  await answerIn(window, chatId);
  window.frames.length = 0;
  ask(window, 'Two', { chat_id: chatId });
  await answerIn(window, chatId);
  const told = requests[1]?.messages.slice(1).map(({ content }) => content);
  // No line of a file can pass for the question's own.
  expect(told).toEqual(['One\n\nAttached file "a b.csv":\n    Rent,35000', 'First.', 'Two']);

  const messages = [
    { role: 'assistant' as const, content: 'Hi' },
    { role: 'user' as const, content: 'Three' },
  ];
  ask(window, '', { messages });
  expect((await answerIn(window)).text).toBe('Third.');
  expect(requests[2]?.messages.slice(1)).toEqual(messages);
});

test('chats are listed by their latest question, and can be renamed and deleted', async () => {
  const person = await (await aFirm()).person('STAFF');
  const window = await openWindow(person);
  const [first, second, third] = [randomUUID(), randomUUID(), randomUUID()];
  for (const chatId of [first, second, third, first]) {
    window.frames.length = 0;
    ask(window, 'Hello', { chat_id: chatId });
    await answerIn(window, chatId);
  }
  expect(await chatsOf(person)).toMatchObject({
    chats: [{ chat_id: first }, { chat_id: third }],
    next_before: expect.any(String),
  });
  await person.patch(`/agentic/chat/${first}`, { title: '  Greetings ' });
  await person.delete(`/agentic/chat/${third}`);
  expect(await chatsOf(person)).toMatchObject({
    chats: [{ chat_id: first, title: 'Greetings' }, { chat_id: second }],
    next_before: null,
  });
  expect(await person.patch(`/agentic/chat/${third}`, { title: 'Gone' })).toMatchObject({ status: 404 });
});

test('what is no valid question is refused in plain words, in the window that asked', async () => {
  const [firm, otherFirm] = [await aFirm(), await aFirm()];
  const window = await openWindow(await firm.person());
  const refused = async (data: object) => {
    window.frames.length = 0;
    window.socket.send(JSON.stringify({ action: 'ai-chat', data }));
    return ((await window.hears('ai-chat-error')).message ?? '').slice(0, 30);
  };
  const messages = [{ role: 'user', content: 'Hello' }];
  expect(await refused({ messages: 'Hello' })).toBe('This question could not be rea');
  expect(await refused({ messages, firmId: otherFirm.id })).toBe('You have changed to another fi');
  expect(await refused({ messages: [{ role: 'assistant', content: 'Hi' }] })).toBe(
    'There is no question to answer',
  );
  expect(await refused({ messages: [{ role: 'user', content: 'x'.repeat(700_000) }] })).toBe(
    'This conversation has become t',
  );
});

test('few answers are written at the same time, and one for each chat', async () => {
  const person = await (await aFirm()).person();
  const window = await openWindow(person);
  const requests = await aLanguageModel('silence', 'silence', 'silence', 'silence');
  const errors = () => window.frames.filter(({ type }) => type === 'ai-chat-error').map(({ data }) => data);
  const [one, two, three] = [randomUUID(), randomUUID(), randomUUID()];
  ask(window, 'First', { chat_id: one });
  ask(window, 'Second in the same chat', { chat_id: one });
  ask(window, 'Second', { chat_id: two });
  ask(window, 'Unsaved');
  ask(window, 'One too many', { chat_id: three });
  await vi.waitFor(() => expect(errors()).toHaveLength(2), PATIENCE);
  expect(errors()).toMatchObject([{ chat_id: one }, { chat_id: three }]);
  await vi.waitFor(() => expect(requests).toHaveLength(3), PATIENCE);

  // The screens show the latest unsaved chat alone.
  ask(window, 'Another unsaved');
  ask(window, 'Yet another');
  const givenUp = () =>
    requests.filter(({ isGivenUp }) => isGivenUp).map(({ messages }) => messages.at(-1)?.content);
  await vi.waitFor(() => expect(givenUp()).toContain('Unsaved'), PATIENCE);
  await vi.waitFor(() => expect(requests.at(-1)?.messages.at(-1)?.content).toBe('Yet another'), PATIENCE);
  expect(givenUp()).not.toContain('Yet another');

  // As when the backend stops: nobody waits for these answers for ever.
  endAllTurns();
  await vi.waitFor(async () => expect((await messagesOf(person, one)).messages).toHaveLength(2), PATIENCE);
  expect((await messagesOf(person, one)).messages.at(-1)?.content).toContain('ask again');
});

test('a saved chat that cannot be loaded says so in the words that the screens know', async () => {
  const person = await (await aFirm()).person('STAFF');
  const [window, chatId] = [await openWindow(person), randomUUID()];
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  await renameTable('assistant_chats', 'chats_elsewhere');
  try {
    ask(window, 'Something private', { chat_id: chatId });
    const { frames } = await answerIn(window, chatId);
    expect(frames.map(({ data }) => data)).toEqual([
      { chat_id: chatId, error: SAVED_CHAT_UNAVAILABLE },
      { chat_id: chatId },
    ]);
    expect(inspect(logged.mock.calls)).toMatch(/^(?!.*Something private).*could not be loaded/s);
  } finally {
    await renameTable('chats_elsewhere', 'assistant_chats');
    logged.mockRestore();
  }
});

test('an answer ends with the access of its person', async () => {
  const person = await (await aFirm()).person('STAFF');
  const window = await openWindow(person);
  const requests = await aLanguageModel('silence');
  ask(window, 'Hello', { chat_id: randomUUID() });
  await vi.waitFor(() => expect(requests).toHaveLength(1), PATIENCE);
  const isPerson = and(eq(members.firmId, person.firmId), eq(members.userId, person.id));
  await acrossFirms(tx => tx.update(members).set({ status: 'SUSPENDED' }).where(isPerson));
  await vi.waitFor(() => expect(requests[0]?.isGivenUp).toBe(true), PATIENCE);
});

test('the assistant remembers for one person, and only of clients that they still see', async () => {
  const { outsider, author, reviewer, client, aTask } = await firmAtWork();
  const task = await aTask({ assignedToUserId: outsider.id });
  const window = await openWindow(outsider);
  for (const question of ['Remember that I do the GST returns', 'Mehta Textiles']) {
    window.frames.length = 0;
    ask(window, question);
    await answerIn(window);
  }
  expect(await memoryOf(outsider)).toMatchObject({
    profile: ['I do the GST returns'],
    clients: [{ name: client.name, summary: expect.stringContaining(client.name) }],
  });
  expect(await memoryOf(reviewer)).toMatchObject({ profile: [], clients: [] });
  await author.put(`/tasks/${task.id}`, { assignedToUserId: author.id });
  expect(await memoryOf(outsider)).toMatchObject({ profile: ['I do the GST returns'], clients: [] });
  await outsider.delete('/agentic/chat/memory');
  expect(await memoryOf(outsider)).toMatchObject({ profile: [], clients: [] });
});
