import type { AssistantChatMessage } from '@morvela/contract/assistant';
import type { AssistantMessage } from '../assistantMessage.ts';
import type { AssistantTurn } from './assistantTurn.ts';

const GREETING =
  'Hi, I’m KIRU. Ask me about your clients, tasks, or upcoming deadlines. I can also help with tax and compliance questions.';

/** What a chat shows before anything was asked. */
const NEW_CHAT: AssistantMessage[] = [{ role: 'assistant', content: GREETING }];

/** `loading` while an answer is on its way. */
type ChatViewState = { messages: AssistantMessage[]; loading: boolean };

/** By chat id. Every change makes a new map, and of its messages only the changed ones anew. */
export type Chats = ReadonlyMap<string, ChatViewState>;

export const messagesOf = (chats: Chats, chatId: string) => chats.get(chatId)?.messages ?? NEW_CHAT;

const withChat = (chats: Chats, chatId: string, view: ChatViewState): Chats =>
  new Map(chats).set(chatId, view);

/** Writes down what has arrived of an answer. Without an answer on its way the text becomes a message of its own. */
export const writeAnswer = (
  chats: Chats,
  chatId: string,
  { answer, steps, laterSteps, splitAt }: AssistantTurn,
  isError = false,
): Chats => {
  const view = chats.get(chatId);
  if (!view) return chats;
  const written = {
    content: answer,
    steps: steps.length > 0 ? steps : undefined,
    laterSteps: laterSteps.length > 0 ? laterSteps : undefined,
    splitAt,
    isError,
  };
  const last = view.messages.at(-1);
  const messages =
    last?.role === 'assistant' && view.loading
      ? [...view.messages.slice(0, -1), { ...last, ...written }]
      : [...view.messages, { role: 'assistant' as const, ...written }];
  return withChat(chats, chatId, { ...view, messages });
};

/** `history` ends with the question, under which the turn's first step shows at once. */
export const startTurn = (
  chats: Chats,
  chatId: string,
  history: AssistantMessage[],
  turn: AssistantTurn,
): Chats => writeAnswer(withChat(chats, chatId, { messages: history, loading: true }), chatId, turn);

export const endTurn = (chats: Chats, chatId: string): Chats => {
  const view = chats.get(chatId);
  return view?.loading ? withChat(chats, chatId, { ...view, loading: false }) : chats;
};

/** A saved chat as the backend holds it. */
export const openedChat = (chats: Chats, chatId: string, saved: AssistantChatMessage[]): Chats =>
  withChat(chats, chatId, { messages: [...NEW_CHAT, ...saved], loading: false });

/** Whether a saved chat ends with a question. */
export const awaitsAnswer = (saved: AssistantChatMessage[]) => saved.at(-1)?.role === 'user';

const lastQuestion = (messages: AssistantChatMessage[]) =>
  messages.findLast(({ role }) => role === 'user')?.content;

/** Whether a question has reached the saved chat. One that was nothing but files isn't told there from none. */
export const endsWithSameQuestion = (saved: AssistantChatMessage[], shown: AssistantMessage[]) => {
  const question = lastQuestion(shown);
  return !question?.trim() || lastQuestion(saved) === question;
};

/** The chat that a frame belongs to: without a name of its own, the one that was asked last. */
export const frameChat = (data: Record<string, unknown>, lastRequestedChat: string | undefined) =>
  typeof data.chat_id === 'string' && data.chat_id ? data.chat_id : lastRequestedChat;
