import { type AssistantAnswerFrame, SAVED_CHAT_UNAVAILABLE } from '@morvela/contract/assistant';
import { setImmediate } from 'node:timers/promises';
import { causeOf } from '../database/causeOf.ts';
import { findMemberAgain } from '../http/member.ts';
import { Refusal } from '../http/refusals.ts';
import { publish, publishTo } from '../realtime/publish.ts';
import type { Asked } from './agent.ts';
import type { Question } from './answerQuestion.ts';
import { chatTitleOf } from './chatTitle.ts';
import { quotesOthers } from './languageModel.ts';
import { addTurn, type Turn } from './runningTurns.ts';
import { holdChat, releaseChat, saveAnswer, saveQuestion } from './savedChats.ts';

/** The screens wait for five minutes. They should hear of a failure before. */
const TURN_MS = 290_000;
const ACCESS_CHECK_MS = 3000;

/** From a question to the end of its answer, whatever that is. */
export const writeAnswer = async (turn: Turn, question: Question) => {
  const removeTurn = addTurn(turn);
  const stopWatching = endWithAccess(turn);
  try {
    // Of hundreds that come at once without a saved chat, only the last is still to be answered.
    await setImmediate();
    if (turn.ending.signal.aborted) return;
    const conversation = await openConversation(turn, question);
    if (conversation) await finishAnswer(turn, conversation);
  } finally {
    stopWatching();
    removeTurn();
  }
};

/** Nobody waits for an answer of an unsaved chat whose window is gone, or of a deleted one. Any other is read later. */
const endWithAccess = ({ member, connection, chatId, ending }: Turn) => {
  const end = () => ending.abort();
  const check = async () => {
    try {
      await findMemberAgain(member);
      if (chatId && !(await holdChat(member, chatId))) end();
    } catch (error) {
      if (error instanceof Refusal) end();
    }
  };
  const timer = setInterval(() => void check(), ACCESS_CHECK_MS);
  if (!chatId) connection.socket.once('close', end);
  return () => {
    clearInterval(timer);
    connection.socket.off('close', end);
  };
};

/** That of a saved chat reaches every window of the person; any other, the one that asked. */
const send = ({ member, connection, chatId, ending }: Turn, frame: AssistantAnswerFrame) => {
  // Its last words would land in the answer to the next question.
  if (ending.signal.aborted) return;
  if (chatId) publish(member.firmId, [member.userId], frame);
  else publishTo(connection, frame);
};

const openConversation = async (turn: Turn, question: Question): Promise<Asked | null> => {
  const { member, chatId } = turn;
  const { messages, attachments: files } = question;
  const asked = { role: 'user', content: messages.at(-1)?.content ?? '', files } as const;
  if (!chatId) {
    const earlier = messages.slice(0, -1);
    // Nobody has noted what was read for the answers before.
    const hasQuotes = quotesOthers(asked) || earlier.some(({ role }) => role === 'user');
    return { messages: [...earlier, asked], hasQuotes };
  }
  try {
    const title = chatTitleOf(asked);
    const question = { ...asked, title, hasQuotes: quotesOthers(asked) };
    const { earlier, hasQuotes } = await saveQuestion(member, chatId, question);
    if (earlier.length === 0)
      send(turn, { type: 'ai-chat-chunk', data: { type: 'chat_title', chat_id: chatId, title } });
    return { messages: [...earlier, asked], hasQuotes };
  } catch (error) {
    if (error instanceof Refusal) throw error;
    console.error('A saved chat could not be loaded:', causeOf(error));
    send(turn, { type: 'ai-chat-chunk', data: { chat_id: chatId, error: SAVED_CHAT_UNAVAILABLE } });
    send(turn, { type: 'ai-chat-done', data: { chat_id: chatId } });
    return null;
  }
};

const finishAnswer = async (turn: Turn, asked: Asked) => {
  const { member, chatId, ending } = turn;
  let { hasQuotes } = asked;
  let [content, failure] = ['', ''];
  const write = (text: string) => {
    content += text;
    send(turn, { type: 'ai-chat-chunk', data: { chat_id: chatId, chunk: text } });
  };
  try {
    const { answer } = await import('./agent.ts');
    const signal = AbortSignal.any([ending.signal, AbortSignal.timeout(TURN_MS)]);
    for await (const part of answer(member, asked, signal)) {
      if ('text' in part) write(part.text);
      else if ('step' in part)
        send(turn, { type: 'ai-chat-status', data: { chat_id: chatId, message: part.step } });
      else if ('hasQuotes' in part) hasQuotes = true;
      else {
        // The screens know a choice by how its text begins, so the type comes first.
        const choice = { type: 'radio_selection', ...part.choice } as const;
        content = JSON.stringify(choice);
        send(turn, { type: 'ai-chat-chunk', data: { ...choice, chat_id: chatId } });
      }
    }
    if (!content) failure = 'There was no answer. Please ask in other words.';
  } catch (error) {
    // Nobody waits for it any more, or nobody may.
    if (ending.signal.aborted) {
      if (chatId) await releaseChat(member, chatId).catch(() => undefined);
      return;
    }
    failure = inWords(error);
  }
  // What was written until then stays, and says that it is not all.
  const isCutOff = Boolean(content && failure);
  if (isCutOff) write('\n\n');
  if (chatId)
    await saveAnswer(
      member,
      chatId,
      isCutOff ? `${content}[Error: ${failure}]` : failure || content,
      hasQuotes,
    ).catch((error: unknown) => console.error('An answer could not be saved:', causeOf(error)));
  if (isCutOff) send(turn, { type: 'ai-chat-chunk', data: { chat_id: chatId, error: failure } });
  send(
    turn,
    failure && !isCutOff
      ? { type: 'ai-chat-error', data: { chat_id: chatId, message: failure } }
      : { type: 'ai-chat-done', data: { chat_id: chatId } },
  );
};

const inWords = (error: unknown) => {
  if (error instanceof Refusal) return error.message;
  if (error instanceof DOMException && error.name === 'TimeoutError')
    return 'This took too long. Please ask for a smaller part of it.';
  console.error('An answer failed:', causeOf(error));
  return 'The answer could not be finished. Please try again.';
};
