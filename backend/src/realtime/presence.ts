import type { Member } from '../http/member.ts';
import { type PersonState, sharedState } from '../shared/sharedState.ts';
import { type Connection, connectedFirms, connectedPeople, connectionsOf } from './connections.ts';

/** What a process says about its people ends with it, so it says so again and again. */
export const PRESENCE_EVERY_MS = 10_000;

/** For whenever a connection of this person opens, closes or changes. */
export const reportPresence = ({ firmId, userId }: Member) =>
  sharedState.setPresence(firmId, new Map([[userId, stateHere(connectionsOf(firmId, userId))]]));

export const reportEverybody = () => {
  for (const firmId of connectedFirms()) {
    const people = [...connectedPeople(firmId)].map(([userId, own]) => [userId, stateHere(own)] as const);
    void sharedState.setPresence(firmId, new Map(people));
  }
};

const stateHere = (connections: Iterable<Connection>) => stateOf([...connections].map(({ state }) => state));

/** At any one of their devices is there. */
const stateOf = (states: PersonState[]) =>
  (['active', 'away'] as const).find(state => states.includes(state)) ?? 'offline';

/** Where people of a firm are, whichever process they are connected to. Who is missing is offline. */
export const findStates = async (firmId: string): Promise<Map<string, PersonState>> => {
  const found = Map.groupBy(await sharedState.findPresence(firmId), ([userId]) => userId);
  return new Map([...found].map(([userId, entries]) => [userId, stateOf(entries.map(([, state]) => state))]));
};
