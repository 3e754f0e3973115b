import type { Member } from '../http/member.ts';
import { tooManyRequests } from '../http/refusals.ts';
import type { Connection } from '../realtime/connections.ts';

const MOST_TURNS = 3;

/** A question while its answer is being written. */
export type Turn = {
  /** The window that asked. */
  connection: Connection;
  member: Member;
  /** Missing for a chat that is not saved. */
  chatId: string | undefined;
  ending: AbortController;
};

/** Those of this process. What a saved chat is waiting for, the database knows. */
const turns = new Set<Turn>();

/** Answers the function that takes it out again. */
export const addTurn = (turn: Turn) => {
  turns.add(turn);
  return () => void turns.delete(turn);
};

/** `runningChats` are those of the person in which an answer is being written; one that is not saved has no id. */
export const refuseSecondTurn = (runningChats: (string | undefined)[], chatId: string | undefined) => {
  if (chatId && runningChats.includes(chatId))
    throw tooManyRequests('Your last question in this chat is still being answered.');
  if (runningChats.length >= MOST_TURNS)
    throw tooManyRequests('Your other questions are still being answered. Please wait for one of them.');
};

/** One that was ended writes nothing any more, though it may still be about to leave. */
export const findRunningChats = ({ firmId, userId }: Member) =>
  [...turns]
    .filter(
      ({ member, ending }) => member.firmId === firmId && member.userId === userId && !ending.signal.aborted,
    )
    .map(({ chatId }) => chatId);

/** Answers of two unsaved chats could not be told apart. The screens show the latest. */
export const endUnsavedTurns = (connection: Connection) => {
  for (const turn of turns)
    if (turn.connection === connection && !turn.chatId) {
      turn.ending.abort();
      turns.delete(turn);
    }
};

export const endAllTurns = () => {
  for (const { ending } of turns) ending.abort();
};
