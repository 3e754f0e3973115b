import type { DeviceState } from '@morvela/contract/realtime';
import type { WebSocket } from 'ws';
import type { Member } from '../http/member.ts';

/** One open window of a person. They may have several, on several devices. */
export type Connection = {
  socket: WebSocket;
  member: Member;
  /** Whether the person was at the device when it last reported. */
  state: DeviceState;
  /** Whether it has answered the last ping. */
  hasAnswered: boolean;
  /** What the firm was like when the person's access was last looked at. */
  checkedState?: string | undefined;
};

/** By firm and then by person: what looks in one firm cannot find the sockets of another. */
const firms = new Map<string, Map<string, Set<Connection>>>();
const NONE: ReadonlySet<Connection> = new Set();

/** Answers the function that takes it out again. */
export const addConnection = (connection: Connection) => {
  const { firmId, userId } = connection.member;
  const people = firms.get(firmId) ?? new Map<string, Set<Connection>>();
  firms.set(firmId, people);
  const own = people.get(userId) ?? new Set();
  people.set(userId, own);
  own.add(connection);
  return () => {
    own.delete(connection);
    if (own.size === 0 && people.get(userId) === own) people.delete(userId);
    if (people.size === 0 && firms.get(firmId) === people) firms.delete(firmId);
  };
};

export const connectionsOf = (firmId: string, userId: string) => firms.get(firmId)?.get(userId) ?? NONE;

export const connectedFirms = () => firms.keys();

/** The connections of a firm, person by person. */
export const connectedPeople = (
  firmId: string,
): Iterable<[userId: string, connections: ReadonlySet<Connection>]> => firms.get(firmId) ?? [];

export function* allConnections() {
  for (const people of firms.values()) for (const own of people.values()) yield* own;
}
