import type { Clock, PgBoss } from 'pg-boss';
import { openPool, querySystemWithin, type Tx } from '../database/database.ts';

const SAME_TROUBLE_MS = 30_000;

type Queue = { databaseUrl: string; jobNames: string[]; opening?: Promise<PgBoss> };

let queue: Queue | undefined;

/** Loading the library takes as long as a window's first picture, so it waits until somebody wants a job or has time. */
export const prepareQueue = (databaseUrl: string, jobNames: string[]) => {
  queue = { databaseUrl, jobNames };
};

export const openQueue = async () => {
  const current = queue;
  if (!current) throw new Error('Jobs can be started once the backend runs');
  current.opening ??= open(current);
  try {
    return await current.opening;
  } catch (error) {
    current.opening = undefined;
    throw error;
  }
};

export const closeQueue = async (graceMs: number) => {
  const opened = await queue?.opening?.catch(() => undefined);
  queue = undefined;
  await opened?.stop({ timeout: graceMs });
};

/** Makes what the library does a part of our transaction. */
export const within = (tx: Tx) => ({
  executeSql: (text: string, values?: unknown[]) => querySystemWithin(tx, text, values),
});

let reportedAt = 0;

/** While the database is away, every worker says so again and again. */
const reportOnce = ({ message }: { message: string }) => {
  if (Date.now() - reportedAt > SAME_TROUBLE_MS) console.error(`Jobs: ${message}`);
  reportedAt = Date.now();
};

/** Tests move `Date` by years. The queue would wait for as long once it is set back. */
const clock: Clock = { now: Date.now, setTimeout, clearTimeout, setInterval, clearInterval };

const open = async ({ databaseUrl, jobNames }: Queue) => {
  const { PgBoss } = await import('pg-boss');
  // The library's own connections would take the process along when the database dies.
  const pool = openPool({ connectionString: databaseUrl, max: 4 });
  const boss = new PgBoss({
    clock,
    db: { executeSql: (text, values) => pool.query(text, values) },
    schema: 'jobs',
    createSchema: false,
    // How soon somebody notices that a process has died.
    superviseIntervalSeconds: 10,
    monitorIntervalSeconds: 10,
    // What nobody uses need not wake an idle machine.
    flowIntervalSeconds: 3600,
    registerInstance: false,
    monitorVacuum: false,
  });
  boss.on('stopped', () => void pool.end());
  boss.on('error', reportOnce);
  boss.on('warning', reportOnce);
  try {
    await boss.start();
    const known = new Set((await boss.getQueues()).map(({ name }) => name));
    const missing = jobNames.filter(name => !known.has(name));
    for (const name of missing) await boss.createQueue(name);
    return boss;
  } catch (error) {
    // The next try begins anew.
    await boss.stop({ graceful: false }).catch(() => undefined);
    throw error;
  }
};
