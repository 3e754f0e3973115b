import { randomUUID } from 'node:crypto';
import { createClient } from 'redis';
import { CannotStart } from '../settings.ts';
import { inMemory } from './inMemory.ts';
import type { PersonState, SharedState } from './sharedState.ts';

const CHANNEL = 'morvela';
const ANSWER_MS = 1000;
/** What has waited longer for a connection is no longer news. */
const LATEST_MS = 2000;
const PRESENCE_MS = 30_000;

type Listeners = { hear: (message: string) => void; catchUp: () => void };

/**
 * While Redis is away, nobody waits for it: each process counts by itself, and takes the tickets that it gave out itself.
 * Afterwards `catchUp` runs wherever messages may have been lost.
 */
export const inRedis = async (url: string, { hear, catchUp }: Listeners): Promise<SharedState> => {
  const own = inMemory();
  const processId = randomUUID();
  let connection: 'opening' | 'open' | 'lost' = 'opening';
  let isSilent = false;
  let othersMissedSomething = false;

  const client = createClient({
    url,
    keyPrefix: `${CHANNEL}:`,
    commandOptions: { timeout: LATEST_MS },
    socket: {
      connectTimeout: 5000,
      reconnectStrategy: (tries, cause) =>
        connection === 'opening' ? cause : Math.min(50 * 2 ** tries, 1000),
    },
  });

  const send = (message: string) => {
    client.publish(CHANNEL, processId + message).catch(() => {
      othersMissedSomething = true;
    });
  };

  const receive = (text: string) => {
    const [sender, message] = [text.slice(0, processId.length), text.slice(processId.length)];
    if (sender === processId) return;
    if (message) hear(message);
    else catchUp();
  };

  client.on('error', (error: Error) => {
    if (connection !== 'open') return;
    connection = 'lost';
    console.error(`Redis is away: ${error.message}. This process goes on by itself.`);
  });
  client.on('ready', () => {
    if (connection !== 'lost') return;
    connection = 'open';
    console.error('Redis is back.');
    catchUp();
    if (othersMissedSomething) send('');
    othersMissedSomething = false;
  });

  try {
    await client.connect();
    await client.subscribe(CHANNEL, receive);
    connection = 'open';
  } catch (error) {
    client.destroy();
    throw new CannotStart(`Redis cannot be reached at ${new URL(url).host}: ${(error as Error).message}`, {
      cause: error,
    });
  }

  /** Behind a broken network it may look connected and say nothing. It is asked again once it has spoken. */
  const ask = async <Answer>(question: () => Promise<Answer>, otherwise: () => Promise<Answer>) => {
    if (!client.isReady || isSilent) return otherwise();
    const answer = question().finally(() => (isSilent = false));
    const { promise: tooLate, reject } = Promise.withResolvers<never>();
    const timer = setTimeout(() => {
      isSilent = true;
      reject(new Error('Redis does not answer'));
    }, ANSWER_MS);
    return Promise.race([answer, tooLate])
      .catch(otherwise)
      .finally(() => clearTimeout(timer));
  };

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
      const entries = [...people].map(
        ([userId, state]) => [`${userId} ${processId}`, `${state} ${until}`] as const,
      );
      await ask(
        async () => {
          const key = `presence:${firmId}`;
          await client.multi().hSet(key, Object.fromEntries(entries)).pExpire(key, PRESENCE_MS).execTyped();
        },
        async () => undefined,
      );
    },
    findPresence: firmId =>
      ask(
        async () => {
          const key = `presence:${firmId}`;
          const entries = Object.entries(await client.hGetAll(key)).map(([field, value]) => {
            const [[userId = ''], [state, until]] = [field.split(' '), value.split(' ')];
            return { field, userId, state: state as PersonState, isPast: Number(until) < Date.now() };
          });
          const past = entries.filter(({ isPast }) => isPast).map(({ field }) => field);
          if (past.length > 0) await client.hDel(key, past);
          return entries.filter(({ isPast }) => !isPast).map(({ userId, state }) => [userId, state]);
        },
        () => own.findPresence(firmId),
      ),
    send,
    close: () => client.close(),
  };
};
