import { findMemberAgain } from '../http/member.ts';
import { Refusal } from '../http/refusals.ts';
import { allConnections, type Connection } from './connections.ts';

/** Whoever loses a right has to be off within five seconds. */
const ACCESS_CHECK_MS = 3000;
const PING_MS = 30_000;

/** Ends connections whose person may no longer have them, and those with nobody at the other end. */
export const checkConnections = () => {
  const accessTimer = setInterval(checkAccess, ACCESS_CHECK_MS);
  const pingTimer = setInterval(pingEverybody, PING_MS);
  return () => {
    clearInterval(accessTimer);
    clearInterval(pingTimer);
  };
};

let runningCheck: Promise<unknown> | null = null;

// A slow database is not asked again while it still works on the answer.
const checkAccess = () => {
  runningCheck ??= Promise.all(allConnections().map(checkAccessOf)).finally(() => (runningCheck = null));
};

const checkAccessOf = async (connection: Connection) => {
  const { permissions } = connection.member;
  try {
    connection.member = await findMemberAgain(connection.member);
    // The screens connect again by themselves, and then ask anew for what the person may see.
    if (!isSameList(permissions, connection.member.permissions)) connection.socket.terminate();
  } catch (error) {
    // A database that is away says nothing about anybody's access.
    if (error instanceof Refusal) connection.socket.terminate();
  }
};

const isSameList = (before: readonly string[], now: readonly string[]) =>
  before.length === now.length && before.every((entry, index) => entry === now[index]);

const pingEverybody = () => {
  for (const connection of allConnections()) {
    if (connection.hasAnswered) connection.socket.ping();
    else connection.socket.terminate();
    connection.hasAnswered = false;
  }
};
