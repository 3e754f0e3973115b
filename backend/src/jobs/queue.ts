import type { PgBoss } from 'pg-boss';
import { causeOf } from '../database/causeOf.ts';
import { querySystemWithin, type Tx } from '../database/database.ts';

let opening: Promise<PgBoss> | undefined;

/** Takes a moment, for which no start should wait: whoever wants a job meanwhile does. */
export const openQueue = (databaseUrl: string, jobNames: string[]) => (opening = open(databaseUrl, jobNames));

const open = async (connectionString: string, jobNames: string[]) => {
  const { PgBoss } = await import('pg-boss');
  const boss = new PgBoss({
    connectionString,
    schema: 'jobs',
    createSchema: false,
    max: 4,
    useListenNotify: true,
    superviseIntervalSeconds: 15,
    monitorIntervalSeconds: 15,
  });
  boss.on('error', error => console.error('A job could not be looked after:', causeOf(error)));
  boss.on('warning', ({ message }) => console.warn(`Jobs: ${message}`));
  await boss.start({ attempts: 10 });
  const known = new Set((await boss.getQueues()).map(({ name }) => name));
  for (const name of jobNames) if (!known.has(name)) await boss.createQueue(name, { notify: true });
  return boss;
};

export const closeQueue = async (graceMs: number) => {
  const boss = await opening?.catch(() => undefined);
  opening = undefined;
  await boss?.stop({ timeout: graceMs });
};

export const openedQueue = () => {
  if (!opening) throw new Error('Jobs can be started once the backend runs');
  return opening;
};

/** Makes what the library does a part of our transaction. */
export const within = (tx: Tx) => ({
  executeSql: (text: string, values?: unknown[]) => querySystemWithin(tx, text, values),
});
