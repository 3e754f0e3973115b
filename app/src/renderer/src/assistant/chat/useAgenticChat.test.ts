import '../../testing/fakeBackend.ts';
import {
  type AssistantAnswerFrame,
  type AssistantChatMessage,
  type AssistantQuestion,
  SAVED_CHAT_UNAVAILABLE,
} from '@morvela/contract/assistant';
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { sendSocketMessageEnsured } from '../../realtime/chatSocket.ts';
import { tellConnectionLost } from '../../realtime/connectionLoss.ts';
import { followFrames, receive, wait } from '../../testing/frames.ts';
import type { AgenticChatOptions } from './chatEngine.ts';
import { useAgenticChat } from './useAgenticChat.ts';

vi.mock(import('../../realtime/chatSocket.ts'), async importOriginal => ({
  ...(await importOriginal()),
  sendSocketMessageEnsured: vi.fn<typeof sendSocketMessageEnsured>(),
}));
const send = vi.mocked(sendSocketMessageEnsured);

const MINUTE = 60_000;
const file = (fileName: string) => ({ fileName, mimeType: 'text/plain', text: fileName });

followFrames();
beforeEach(() => {
  send.mockReset().mockResolvedValue(true);
});
afterEach(cleanup);

const open = (initialProps: AgenticChatOptions = {}) => {
  const { result, rerender, unmount } = renderHook(useAgenticChat, { initialProps });
  return {
    now: () => result.current,
    last: () => result.current.messages.at(-1),
    ask: async (...question: Parameters<typeof result.current.sendMessage>) =>
      act(async () => result.current.sendMessage(...question)),
    rerender,
    unmount,
  };
};
const hear = (...frames: AssistantAnswerFrame[]) =>
  act(() => {
    for (const frame of frames) void receive(frame);
  });
const pass = async (ms: number) =>
  act(async () => {
    await wait(ms);
  });
const chunk = (text: string, chat_id?: string): AssistantAnswerFrame => ({
  type: 'ai-chat-chunk',
  data: { chat_id, chunk: text },
});
const status = (message: string): AssistantAnswerFrame => ({ type: 'ai-chat-status', data: { message } });
const done = (chat_id?: string): AssistantAnswerFrame => ({ type: 'ai-chat-done', data: { chat_id } });
const lastSent = () => send.mock.lastCall![0].data as AssistantQuestion;

test('an answer grows under its question, with the steps where they were taken', async () => {
  const onTurnEnd = vi.fn<() => void>();
  const chat = open({ onTurnEnd });
  await chat.ask(' Who is late? ');
  expect(chat.now()).toMatchObject({ isLoading: true, chatTitle: null });
  expect(chat.last()).toMatchObject({ content: '', steps: ['Understanding request...'] });

  hear(status('Reading tasks'), status('Reading tasks'), chunk('Asha'), status('Counting'), chunk(' is.'));
  hear(status('Checking'), done());
  expect(chat.last()).toEqual({
    role: 'assistant',
    content: 'Asha is.',
    steps: ['Understanding request...', 'Reading tasks'],
    laterSteps: ['Counting', 'Checking'],
    splitAt: 4,
    isError: false,
  });
  expect(chat.now().isLoading).toBe(false);
  expect(onTurnEnd).toHaveBeenCalledExactlyOnceWith(chat.now().chatId);

  hear(chunk(' Too late'));
  await pass(5 * MINUTE);
  expect(chat.last()?.content).toBe('Asha is.');
});

test('an unsaved chat is sent whole, with the files that were last given', async () => {
  const chat = open();
  await chat.ask('  ');
  expect(send).not.toHaveBeenCalled();
  await chat.ask(' ', ['a', 'b', 'c', 'd'].map(file));
  await chat.ask('Ignored while the answer is on its way');
  hear(chunk('Read.'), done());
  // Saved chats have come back, but this one is settled.
  chat.rerender({ savedChatsAvailable: true });
  await chat.ask('A long prompt', [], { displayContent: 'Explain' });
  expect(send).toHaveBeenCalledTimes(2);
  expect(lastSent()).toEqual({
    firmId: 'firm-1',
    messages: [
      { role: 'assistant', content: expect.stringContaining('I’m KIRU') as string },
      { role: 'user', content: ' ' },
      { role: 'assistant', content: 'Read.' },
      { role: 'user', content: 'A long prompt' },
    ],
    attachments: ['a', 'b', 'c'].map(file),
  });
  expect(chat.now().messages.at(-2)).toMatchObject({ displayContent: 'Explain' });
});

test('a saved chat is sent one question at a time, until the backend fails to load it', async () => {
  const onSavedChatsUnavailable = vi.fn<() => void>();
  const onTurnStart = vi.fn<() => void>();
  const chat = open({ savedChatsAvailable: true, onSavedChatsUnavailable, onTurnStart });
  const { chatId } = chat.now();
  await chat.ask('One', [file('a')]);
  hear(done(chatId));
  await chat.ask('Two');
  expect(lastSent()).toEqual({
    firmId: 'firm-1',
    chat_id: chatId,
    messages: [{ role: 'user', content: 'Two' }],
    attachments: [],
  });
  expect(onTurnStart).toHaveBeenCalledTimes(2);

  hear({ type: 'ai-chat-chunk', data: { chat_id: chatId, error: SAVED_CHAT_UNAVAILABLE } });
  expect(chat.last()).toMatchObject({ content: `[Error: ${SAVED_CHAT_UNAVAILABLE}]`, isError: true });
  expect(onSavedChatsUnavailable).toHaveBeenCalledOnce();
  hear(done(chatId));
  await chat.ask('Three');
  expect(lastSent().messages).toHaveLength(6);
  expect(lastSent()).not.toHaveProperty('chat_id');
});

test('a choice takes the place of the answer', async () => {
  const chat = open();
  await chat.ask('File it');
  const choice = {
    type: 'radio_selection' as const,
    message: 'Which return?',
    options: ['GSTR-1', 'GSTR-3B'],
  };
  hear(chunk('Let me see'), { type: 'ai-chat-chunk', data: { chat_id: chat.now().chatId, ...choice } });
  expect(chat.last()?.content).toBe(JSON.stringify(choice));
});

test.each([
  [
    'the socket stays closed',
    { isSent: false, happens: async () => {} },
    'Connection error: the live chat socket is not open. Please retry in a moment.',
  ],
  [
    'the connection is lost',
    { isSent: true, happens: async () => act(tellConnectionLost) },
    'Connection error: the live chat socket is not open. Please retry in a moment.',
  ],
  [
    'the answer stops half way',
    { isSent: true, happens: async () => pass(5 * MINUTE) },
    'The request timed out. Please try again.',
  ],
  [
    'the assistant fails',
    { isSent: true, happens: async () => hear({ type: 'ai-chat-error', data: {} }) },
    'Sorry, I encountered an error communicating with the agentic service: Unknown error',
  ],
])('when %s, the chat says so and takes the next question', async (_when, { isSent, happens }, text) => {
  send.mockResolvedValue(isSent);
  const chat = open();
  await chat.ask('Who is late?');
  hear(chunk('Half an'));
  await happens();
  expect(chat.last()).toMatchObject({ role: 'assistant', content: text, isError: true });
  expect(chat.now().canAcceptMessageInChat(chat.now().chatId)).toBe(true);
});

test('an answer that is quicker than its question leaves the next one alone', async () => {
  const sent = Promise.withResolvers<boolean>();
  send.mockReturnValueOnce(sent.promise);
  const chat = open();
  await chat.ask('One');
  hear(chunk('Quick'), done());
  await chat.ask('Two');
  sent.resolve(false);
  await pass(0);
  expect(chat.now().isLoading).toBe(true);
  expect(chat.last()?.isError).toBe(false);
});

test('several chats are answered at once, each where it was asked', async () => {
  const chat = open({ savedChatsAvailable: true });
  const first = chat.now().chatId;
  await chat.ask('One');
  await pass(10);
  await chat.ask('Two', [], { startNewThread: true });
  const second = chat.now().chatId;
  expect(chat.now().messages).toHaveLength(3);

  hear(chunk('First', first), {
    type: 'ai-chat-chunk',
    data: { type: 'chat_title', chat_id: first, title: 'Late' },
  });
  hear(done(first), chunk('Second'));
  expect(chat.last()?.content).toBe('Second');
  expect(chat.now().sessionChats.map(({ chat_id, title, answering }) => [chat_id, title, answering])).toEqual(
    [
      [second, null, true],
      [first, 'Late', false],
    ],
  );

  act(() => chat.now().returnToChat(first));
  expect(chat.now().chatTitle).toBe('Late');
  expect(chat.last()?.content).toBe('First');

  act(() => chat.now().forgetChat(second));
  hear(chunk('Gone', second));
  expect(chat.now().isKnownChat(second)).toBe(false);
  expect(chat.now().sessionChats).toHaveLength(1);
});

test('a saved chat that still waits for its answer looks for it, and not for ever', async () => {
  const question: AssistantChatMessage = { role: 'user', content: 'One' };
  const reloadChat = vi
    .fn<NonNullable<AgenticChatOptions['reloadChat']>>()
    .mockRejectedValueOnce(new Error('Off'));
  reloadChat.mockResolvedValueOnce([question]);
  reloadChat.mockResolvedValueOnce([question, { role: 'assistant', content: 'Answered' }]);
  const chat = open({ reloadChat });
  const saved = { chatId: crypto.randomUUID(), title: 'Saved', messages: [question] };
  act(() => chat.now().openChat(saved));
  expect(chat.now()).toMatchObject({ chatId: saved.chatId, chatTitle: 'Saved', isLoading: true });
  expect(chat.last()).toMatchObject({ content: '', steps: ['The answer is still being written...'] });

  await pass(15_000);
  expect(reloadChat).toHaveBeenCalledTimes(3);
  expect(chat.last()).toEqual({ role: 'assistant', content: 'Answered' });
  expect(chat.now().isLoading).toBe(false);

  reloadChat.mockResolvedValue([question]);
  act(() => chat.now().openChat(saved));
  await pass(5 * MINUTE);
  expect(chat.last()?.content).toBe('The answer did not arrive. Please ask again.');
  // From now on the backend knows the chat.
  await chat.ask('Two');
  expect(lastSent()).toMatchObject({ chat_id: saved.chatId, messages: [{ content: 'Two' }] });
});

test('an answer that loses its connection is read from the saved chat, if it was ever asked for', async () => {
  const reloadChat = vi.fn<NonNullable<AgenticChatOptions['reloadChat']>>();
  const chat = open({ savedChatsAvailable: true, reloadChat });
  const { chatId } = chat.now();
  await chat.ask('A long prompt', [], { displayContent: 'Explain' });
  hear(chunk('Half', chatId));
  act(tellConnectionLost);
  hear(chunk(' without its middle', chatId), done(chatId));
  expect(chat.last()).toMatchObject({
    content: 'Half',
    laterSteps: ['The answer is still being written...'],
  });
  const answered: AssistantChatMessage[] = [
    { role: 'user', content: 'A long prompt' },
    { role: 'assistant', content: 'Half, and the rest' },
  ];
  reloadChat.mockRejectedValueOnce(new Error('Off')).mockResolvedValue(answered);
  await pass(10_000);
  expect(chat.now().isLoading).toBe(false);
  expect(chat.last()).toMatchObject({ content: 'Half, and the rest', laterSteps: undefined });
  expect(chat.now().messages.at(-2)?.displayContent).toBe('Explain');

  await chat.ask('Lost on its way');
  act(tellConnectionLost);
  await pass(5000);
  expect(chat.last()).toMatchObject({
    content: expect.stringContaining('not open') as string,
    isError: true,
  });
});

test('nothing goes on once the panel is gone', async () => {
  const onTurnEnd = vi.fn<() => void>();
  const reloadChat = vi.fn<NonNullable<AgenticChatOptions['reloadChat']>>();
  const chat = open({ onTurnEnd, reloadChat });
  await chat.ask('One');
  act(() =>
    chat.now().openChat({ chatId: 'other', title: null, messages: [{ role: 'user', content: 'Two' }] }),
  );
  chat.unmount();
  void receive(done());
  await wait(6 * MINUTE);
  expect(onTurnEnd).not.toHaveBeenCalled();
  expect(reloadChat).not.toHaveBeenCalled();
});
