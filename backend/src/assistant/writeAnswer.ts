import { type AssistantAnswerFrame, SAVED_CHAT_UNAVAILABLE } from '@morvela/contract/assistant';
import { causeOf } from '../database/causeOf.ts';
import { findMemberAgain } from '../http/member.ts';
import { Refusal } from '../http/refusals.ts';
import { publish, publishTo } from '../realtime/publish.ts';
import type { AnswerPart } from './agent.ts';
import type { Question } from './answerQuestion.ts';
import { chatTitleOf } from './chatTitle.ts';
import type { ModelMessage } from './languageModel.ts';
import { addTurn, type Turn } from './runningTurns.ts';
import { saveAnswer, saveQuestion } from './savedChats.ts';

/** The screens wait for five minutes. They should hear of a failure before. */
const TURN_MS = 290_000;
const ACCESS_CHECK_MS = 3000;

/** From a question to the end of its answer, whatever that is. */
export const writeAnswer = async (turn: Turn, question: Question) => {
  const removeTurn = addTurn(turn);
  const stopWatching = endWithAccess(turn);
  try {
    const conversation = await openConversation(turn, question);
    if (conversation) await finishAnswer(turn, conversation);
  } finally {
    stopWatching();
    removeTurn();
  }
};

/** Nobody waits for an answer of an unsaved chat whose window is gone. That of a saved one is read later. */
const endWithAccess = ({ member, connection, chatId, ending }: Turn) => {
  const end = () => ending.abort();
  const check = () =>
    findMemberAgain(member).catch((error: unknown) => {
      if (error instanceof Refusal) end();
    });
  const timer = setInterval(() => void check(), ACCESS_CHECK_MS);
  if (!chatId) connection.socket.once('close', end);
  return () => {
    clearInterval(timer);
    connection.socket.off('close', end);
  };
};

/** That of a saved chat reaches every window of the person; any other, the one that asked. */
const send = ({ member, connection, chatId }: Turn, frame: AssistantAnswerFrame) =>
  chatId ? publish(member.firmId, [member.userId], frame) : publishTo(connection, frame);

const openConversation = async (turn: Turn, question: Question): Promise<ModelMessage[] | null> => {
  const { member, chatId } = turn;
  const { messages, attachments: files } = question;
  const asked = { role: 'user', content: messages.at(-1)?.content ?? '', files } as const;
  if (!chatId) return [...messages.slice(0, -1), asked];
  try {
    const title = chatTitleOf(asked);
    const earlier = await saveQuestion(member, chatId, { ...asked, title });
    if (earlier.length === 0)
      send(turn, { type: 'ai-chat-chunk', data: { type: 'chat_title', chat_id: chatId, title } });
    return [...earlier, asked];
  } catch (error) {
    console.error('A saved chat could not be loaded:', causeOf(error));
    send(turn, { type: 'ai-chat-chunk', data: { chat_id: chatId, error: SAVED_CHAT_UNAVAILABLE } });
    send(turn, { type: 'ai-chat-done', data: { chat_id: chatId } });
    return null;
  }
};

const finishAnswer = async (turn: Turn, conversation: ModelMessage[]) => {
  const { member, chatId, ending } = turn;
  let [content, failure] = ['', ''];
  try {
    const { answer } = await import('./agent.ts');
    const signal = AbortSignal.any([ending.signal, AbortSignal.timeout(TURN_MS)]);
    for await (const part of answer(member, conversation, signal)) {
      if ('text' in part) content += part.text;
      if ('choice' in part) content = JSON.stringify(toChoiceData(part.choice));
      send(turn, toFrame(part, chatId));
    }
    if (!content) failure = 'There was no answer. Please ask in other words.';
  } catch (error) {
    // Nobody waits for it any more, or nobody may.
    if (ending.signal.aborted) return;
    failure = inWords(error);
  }
  if (chatId)
    await saveAnswer(member, chatId, failure || content).catch((error: unknown) =>
      console.error('An answer could not be saved:', causeOf(error)),
    );
  send(
    turn,
    failure
      ? { type: 'ai-chat-error', data: { chat_id: chatId, message: failure } }
      : { type: 'ai-chat-done', data: { chat_id: chatId } },
  );
};

type Choice = Extract<AnswerPart, { choice: unknown }>['choice'];

/** The screens know a choice by how its text begins, so the type comes first. */
const toChoiceData = (choice: Choice) => ({ type: 'radio_selection', ...choice }) as const;

const toFrame = (part: AnswerPart, chat_id: string | undefined): AssistantAnswerFrame => {
  if ('step' in part) return { type: 'ai-chat-status', data: { chat_id, message: part.step } };
  if ('text' in part) return { type: 'ai-chat-chunk', data: { chat_id, chunk: part.text } };
  return { type: 'ai-chat-chunk', data: { ...toChoiceData(part.choice), chat_id } };
};

const inWords = (error: unknown) => {
  if (error instanceof Refusal) return error.message;
  if (error instanceof DOMException && error.name === 'TimeoutError')
    return 'This took too long. Please ask for a smaller part of it.';
  console.error('An answer failed:', causeOf(error));
  return 'The answer could not be finished. Please try again.';
};
