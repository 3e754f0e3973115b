import { sql } from 'drizzle-orm';
import type { JobWithMetadata, PgBoss, WorkOptions } from 'pg-boss';
import { causeOf } from '../database/causeOf.ts';
import { inFirm, type Tx } from '../database/database.ts';
import { findProgress, type Job, JOB_OPTIONS, type JobRun, type TimedWork } from './jobs.ts';
import { jobProgress } from './jobTables.ts';
import { closeQueue, openQueue, within } from './queue.ts';

/** So many jobs of a kind run in this process at a time: a firm's long import does not hold up another's. */
const AT_ONCE = 3;

const registered = new Map<string, Job | TimedWork>();

/** Stands with a feature's routes. */
export const registerJobs = (...jobs: (Job | TimedWork)[]) => {
  for (const job of jobs) registered.set(job.name, job);
};

/** Begins with the registered work. Requests are answered meanwhile. */
export const startWorkers = (databaseUrl: string) => {
  workAll(databaseUrl).catch(error => console.error('Jobs are not done here:', causeOf(error)));
};

/** Jobs that do not come to their end in time are left to other processes. */
export const stopWorkers = closeQueue;

const workAll = async (databaseUrl: string) => {
  const queue = await openQueue(databaseUrl, [...registered.keys()]);
  for (const job of registered.values()) {
    if ('when' in job) {
      await work(queue, job.name, 1, ({ signal }) => job.run(signal));
      await queue.schedule(job.name, job.when, null, { ...JOB_OPTIONS, tz: 'Asia/Kolkata', missed: 'once' });
    } else await work(queue, job.name, AT_ONCE, given => runInFirm(queue, job, given));
  }
};

type Given = JobWithMetadata<{ firmId: string; payload: never }>;

const work = async (queue: PgBoss, name: string, atOnce: number, run: (given: Given) => Promise<unknown>) => {
  // New jobs announce themselves; asking is for those that wait for their time.
  const options = { includeMetadata: true, notifyPollingIntervalSeconds: 10 } satisfies WorkOptions;
  for (let count = 0; count < atOnce; count++) {
    const worker: string = await queue.work<Given['data'], void, typeof options>(
      name,
      options,
      async ([job]) => {
        if (job) await run(job).catch(error => reportFailure(job, causeOf(error)));
        // More may be waiting already.
        queue.notifyWorker(worker);
      },
    );
  }
};

const reportFailure = ({ name, id, retryCount, retryLimit }: Given, error: unknown) => {
  const isLast = retryCount >= retryLimit;
  console.error(`Job ${name} ${id} failed${isLast ? ' for good' : ' and will be tried again'}:`, error);
  throw error;
};

const runInFirm = async (queue: PgBoss, job: Job, { id: jobId, retryCount, data, signal }: Given) => {
  const { firmId, payload } = data;
  const save = async (tx: Tx, progress: unknown) => {
    const held = await queue.touch(job.name, { id: jobId, retryCount }, { db: within(tx) });
    if (!(held as { affected: number }).affected) throw new Error('Another process has taken the job over');
    const saved = { progress, savedAt: sql`now()` };
    await tx
      .insert(jobProgress)
      .values({ jobId, firmId, ...saved })
      .onConflictDoUpdate({ target: jobProgress.jobId, set: saved });
  };
  const progress = await inFirm({ firmId }, tx => findProgress<never>(tx, jobId));
  await job.run({ jobId, firmId, progress, save, signal } satisfies JobRun<never>, payload);
};
