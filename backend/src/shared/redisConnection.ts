import { randomUUID } from 'node:crypto';
import { createClient } from 'redis';
import { CannotStart } from '../settings.ts';

const NAME = 'morvela';
const ANSWER_MS = 1000;
/** What has waited longer for a connection is no longer news. */
const LATEST_MS = 2000;
const LONGEST_PAUSE_MS = 1000;

export type Listeners = {
  /** What another process says. */
  hear: (message: string) => void;
  /** For after a time in which messages between the processes were lost. */
  catchUp: () => void;
};

export const connectToRedis = async (url: string, { hear, catchUp }: Listeners) => {
  const processId = randomUUID();
  let connection: 'opening' | 'open' | 'lost' = 'opening';
  let isSilent = false;
  let haveOthersMissedUs = false;
  let catchingUp: NodeJS.Timeout | undefined;

  const client = createClient({
    url,
    keyPrefix: `${NAME}:`,
    commandOptions: { timeout: LATEST_MS },
    socket: {
      connectTimeout: 5000,
      reconnectStrategy: (tries, cause) =>
        connection === 'opening' ? cause : Math.min(50 * 2 ** tries, LONGEST_PAUSE_MS),
    },
  });

  const send = (message: string) => {
    client.publish(NAME, processId + message).catch(() => {
      haveOthersMissedUs = true;
    });
  };

  const receive = (text: string) => {
    const [sender, message] = [text.slice(0, processId.length), text.slice(processId.length)];
    if (sender === processId) return;
    // Nothing is what a process says that could not say anything for a while.
    if (message) hear(message);
    else catchUpOnce();
  };

  /** When all are back: each of them finds Redis at another moment. */
  const catchUpOnce = () => {
    catchingUp ??= setTimeout(() => {
      catchingUp = undefined;
      catchUp();
    }, 2 * LONGEST_PAUSE_MS).unref();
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
    catchUpOnce();
    if (haveOthersMissedUs) send('');
    haveOthersMissedUs = false;
  });

  try {
    await client.connect();
    await client.subscribe(NAME, receive);
    connection = 'open';
  } catch (error) {
    client.destroy();
    const { host } = new URL(url);
    throw new CannotStart(`Redis cannot be reached at ${host}: ${(error as Error).message}`, {
      cause: error,
    });
  }

  return {
    processId,
    client,
    send,
    /** Nobody waits while Redis is away. One that looks connected but is silent is asked again once it has spoken. */
    ask: async <Answer>(question: () => Promise<Answer>, otherwise: () => Promise<Answer>) => {
      if (!client.isReady || isSilent) return otherwise();
      const answer = question().finally(() => (isSilent = false));
      const { promise: tooLate, reject } = Promise.withResolvers<never>();
      const giveUp = () => {
        isSilent = true;
        reject(new Error('Redis does not answer'));
      };
      // In two halves: for as long as this process is busy itself, only one of them goes by.
      let timer = setTimeout(() => {
        timer = setTimeout(giveUp, ANSWER_MS / 2);
      }, ANSWER_MS / 2);
      return Promise.race([answer, tooLate])
        .catch(otherwise)
        .finally(() => clearTimeout(timer));
    },
  };
};
