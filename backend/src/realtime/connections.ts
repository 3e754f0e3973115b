import type { WebSocket } from 'ws';
import type { Member } from '../http/member.ts';

/** One window or browser tab of a person. */
export type Connection = { socket: WebSocket; member: Member };

/** The open connections of each person, firm by firm: nothing can reach the sockets of another one. */
const firms = new Map<string, Map<string, Set<Connection>>>();

export const connectionsOf = (firmId: string, userId: string): ReadonlySet<Connection> =>
  firms.get(firmId)?.get(userId) ?? NONE;

export const connectedPeople = (firmId: string) => firms.get(firmId)?.values() ?? [];

const NONE: ReadonlySet<Connection> = new Set();
