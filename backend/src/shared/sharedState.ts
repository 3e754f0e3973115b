import type { DeviceState } from '@morvela/contract/realtime';
import { inMemory } from './inMemory.ts';

/**
 * What all processes of the service know, for a while. Whatever must outlive a restart belongs in the database, and
 * what is only a faster way to a known answer may stay in a process.
 */
export type SharedState = {
  /** Keeps a text for the first who takes it, such as what a ticket stands for. */
  keep: (key: string, text: string, lifeMs: number) => Promise<void>;
  take: (key: string) => Promise<string | null>;
  /** Answers the new total. A count begins at 0 and ends `lifeMs` after its first change; `take` ends it at once. */
  count: (key: string, change: number, lifeMs: number) => Promise<number>;
  /** Where people of a firm are, as far as this process knows. It counts for half a minute. */
  setPresence: (firmId: string, people: People) => Promise<void>;
  findPresence: (firmId: string) => Promise<[userId: string, state: PersonState][]>;
  /** For `everywhere`. */
  send: (message: string) => void;
  close: () => Promise<void>;
};

export type PersonState = DeviceState | 'offline';
export type People = ReadonlyMap<string, PersonState>;

/** A process by itself keeps it in memory. Several share a Redis, or Valkey, that a setting names. */
export let sharedState: SharedState = inMemory();

export const openSharedState = async (redisUrl: string | null) => {
  if (!redisUrl) return;
  const { inRedis } = await import('./inRedis.ts');
  sharedState = await inRedis(redisUrl, { hear, catchUp: () => catchUp() });
};

export const closeSharedState = async () => {
  await sharedState.close();
  sharedState = inMemory();
};

const actions = new Map<string, (data: never) => void>();

/**
 * Makes an action that happens in every process, and in this one at once: `everywhere('close-sockets', closeSockets)`.
 * What it is told travels as JSON.
 */
export const everywhere = <Data>(name: string, act: (data: Data) => void) => {
  actions.set(name, act);
  return (data: Data) => {
    act(data);
    sharedState.send(JSON.stringify({ name, data }));
  };
};

/** While versions change, another process may know actions that this one doesn't. */
const hear = (message: string) => {
  const { name, data } = JSON.parse(message) as { name: string; data: never };
  actions.get(name)?.(data);
};

let catchUp = () => {};

/** For what has to be asked for again because messages between the processes were lost. */
export const onLostMessages = (act: () => void) => {
  catchUp = act;
};
