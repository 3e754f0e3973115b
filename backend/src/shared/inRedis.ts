import { inMemory } from './inMemory.ts';
import { connectToRedis, type Listeners } from './redisConnection.ts';
import type { PersonState, SharedState } from './sharedState.ts';

const PRESENCE_MS = 30_000;

/** While Redis is away, each process counts by itself, and takes the tickets that it gave out itself. */
export const inRedis = async (url: string, listeners: Listeners): Promise<SharedState> => {
  const { client, processId, send, ask } = await connectToRedis(url, listeners);
  const own = inMemory();
  return {
    keep: (key, text, lifeMs) =>
      ask(
        async () => {
          await client.set(key, text, { expiration: { type: 'PX', value: lifeMs } });
        },
        () => own.keep(key, text, lifeMs),
      ),
    take: async key =>
      (await own.take(key)) ??
      ask(
        () => client.getDel(key),
        async () => null,
      ),
    count: (key, change, lifeMs) =>
      ask(
        async () => {
          const first = { expiration: { type: 'PX', value: lifeMs }, condition: 'NX' } as const;
          const [, total] = await client.multi().set(key, 0, first).incrBy(key, change).execTyped();
          return total;
        },
        () => own.count(key, change, lifeMs),
      ),
    setPresence: async (firmId, people) => {
      await own.setPresence(firmId, people);
      const until = Date.now() + PRESENCE_MS;
      const entries = [...people].map(([userId, state]) => [`${userId} ${processId}`, `${state} ${until}`]);
      await ask(
        async () => {
          const key = presenceKey(firmId);
          await client.multi().hSet(key, Object.fromEntries(entries)).pExpire(key, PRESENCE_MS).execTyped();
        },
        async () => undefined,
      );
    },
    findPresence: firmId =>
      ask(
        async () => {
          const entries = Object.entries(await client.hGetAll(presenceKey(firmId))).map(([name, value]) => {
            const [userId = '', [state, until]] = [name.split(' ')[0], value.split(' ')];
            return { name, userId, state: state as PersonState, isPast: Number(until) < Date.now() };
          });
          const past = entries.filter(({ isPast }) => isPast).map(({ name }) => name);
          if (past.length > 0) await client.hDel(presenceKey(firmId), past);
          return entries.filter(({ isPast }) => !isPast).map(({ userId, state }) => [userId, state]);
        },
        () => own.findPresence(firmId),
      ),
    send,
    close: () => client.close(),
  };
};

const presenceKey = (firmId: string) => `presence:${firmId}`;
