import { assistantFrame, CONVERSATION_MAX_LENGTH, CONVERSATION_TOO_LONG } from '@morvela/contract/assistant';
import type { z } from 'zod';
import type { Member } from '../http/member.ts';
import { badRequest, Refusal } from '../http/refusals.ts';
import type { Connection } from '../realtime/connections.ts';
import { publishTo } from '../realtime/publish.ts';
import { endUnsavedTurns, findRunningChats, refuseSecondTurn, type Turn } from './runningTurns.ts';
import { writeAnswer } from './writeAnswer.ts';

export type Question = z.output<typeof assistantFrame>['data'];
type QuestionFrame = { action: 'ai-chat'; data?: { chat_id?: unknown } };

/** Whether what a window sends is meant for the assistant, be it valid or not. */
export const isQuestion = (frame: unknown): frame is QuestionFrame =>
  typeof frame === 'object' && frame !== null && 'action' in frame && frame.action === 'ai-chat';

/** For a question that came over a window's socket: so does the answer, or the reason why there is none. */
export const answerQuestion = async (connection: Connection, frame: QuestionFrame) => {
  try {
    const question = readQuestion(connection.member, frame);
    await writeAnswer(beginTurn(connection, question.chat_id), question);
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    const chatId = frame.data?.chat_id;
    const data = { chat_id: typeof chatId === 'string' ? chatId : undefined, message: error.message };
    publishTo(connection, { type: 'ai-chat-error', data });
  }
};

const readQuestion = ({ firmId }: Member, frame: QuestionFrame): Question => {
  const { data: { data: question } = {}, error } = assistantFrame.safeParse(frame);
  if (error?.issues.some(({ message }) => message === CONVERSATION_TOO_LONG))
    throw badRequest(CONVERSATION_TOO_LONG);
  if (!question) throw badRequest('This question could not be read.');
  if (question.firmId && question.firmId !== firmId)
    throw badRequest('You have changed to another firm. Please ask again.');
  if (question.messages.at(-1)?.role !== 'user') throw badRequest('There is no question to answer.');
  const texts = [
    ...question.messages.map(({ content }) => content),
    ...question.attachments.map(({ text }) => text),
  ];
  if (texts.join('').length > CONVERSATION_MAX_LENGTH) throw badRequest(CONVERSATION_TOO_LONG);
  return question;
};

const beginTurn = (connection: Connection, chatId: string | undefined): Turn => {
  const { member } = connection;
  if (!chatId) endUnsavedTurns(connection);
  refuseSecondTurn(findRunningChats(member), chatId);
  return { connection, member, chatId, ending: new AbortController() };
};
