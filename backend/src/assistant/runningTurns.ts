import type { Member } from '../http/member.ts';
import type { Connection } from '../realtime/connections.ts';

/** A question while its answer is being written. */
export type Turn = {
  /** The window that asked. */
  connection: Connection;
  member: Member;
  /** Missing for a chat that is not saved. */
  chatId: string | undefined;
  ending: AbortController;
};

const turns = new Set<Turn>();

/** Answers the function that takes it out again. */
export const addTurn = (turn: Turn) => {
  turns.add(turn);
  return () => void turns.delete(turn);
};

/** One that was ended writes nothing any more, though it may still be about to leave. */
const turnsOf = ({ firmId, userId }: Member) =>
  [...turns].filter(
    ({ member, ending }) => member.firmId === firmId && member.userId === userId && !ending.signal.aborted,
  );

export const countTurns = (member: Member) => turnsOf(member).length;

export const findTurn = (member: Member, chatId: string) =>
  turnsOf(member).find(turn => turn.chatId === chatId);

/** Answers of two unsaved chats could not be told apart. The screens show the latest. */
export const endUnsavedTurns = (connection: Connection) => {
  for (const turn of turns) if (turn.connection === connection && !turn.chatId) turn.ending.abort();
};

export const endAllTurns = () => {
  for (const { ending } of turns) ending.abort();
};
