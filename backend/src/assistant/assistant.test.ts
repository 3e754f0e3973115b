import type { AssistantQuestion, SavedChatList, SavedChatMessages } from '@morvela/contract/assistant';
import { randomUUID } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import type { TestPerson } from '../testing/aFirm.ts';
import { firmAtWork } from '../testing/aTask.ts';
import { openWindow, PATIENCE } from '../testing/openWindow.ts';

type Window = Awaited<ReturnType<typeof openWindow>>;

const ask = ({ socket }: Window, content: string, more: Partial<AssistantQuestion> = {}) =>
  socket.send(
    JSON.stringify({ action: 'ai-chat', data: { messages: [{ role: 'user', content }], ...more } }),
  );

/** The frames of one chat, once its answer is complete. */
const answerIn = async (window: Window, chatId?: string) => {
  const ofChat = () =>
    window.frames.filter(
      ({ type, data }) => type.startsWith('ai-chat-') && (data as { chat_id?: string }).chat_id === chatId,
    );
  await vi.waitFor(() => expect(ofChat().at(-1)?.type).toMatch(/done|error/), PATIENCE);
  const frames = ofChat();
  const text = frames.map(({ data }) => (data as { chunk?: string }).chunk ?? '').join('');
  return { frames, text };
};

const chatsOf = async (person: TestPerson) =>
  (await person.get('/agentic/chat/list')) as unknown as SavedChatList;
const messagesOf = async (person: TestPerson, id: string) =>
  (await person.get(`/agentic/chat/${id}/messages`)) as unknown as SavedChatMessages;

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
