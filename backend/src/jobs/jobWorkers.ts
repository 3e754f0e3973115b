import { setTimeout as sleep } from 'node:timers/promises';
import { lt, sql } from 'drizzle-orm';
import type { JobWithMetadata, PgBoss, WorkOptions } from 'pg-boss';
import { causeOf } from '../database/causeOf.ts';
import { acrossFirms, inFirm, type Tx } from '../database/database.ts';
import {
  defineTimedWork,
  findProgress,
  type Job,
  JOB_OPTIONS,
  type JobRun,
  registeredJobs,
  registerJobs,
} from './jobs.ts';
import { jobProgress } from './jobTables.ts';
import { closeQueue, openQueue, prepareQueue, queueNameOf, within } from './queue.ts';

/** The first windows come first. */
const FIRST_PAUSE_MS = 1000;
const PAUSE_MS = 5000;

let stopping = new AbortController();

/** Begins with the registered work in a moment. */
export const startWorkers = (databaseUrl: string) => {
  stopping = new AbortController();
  registerJobs(forgetProgress);
  prepareQueue(databaseUrl, [...registeredJobs.keys()]);
  void keepTrying(stopping.signal);
};

/** Jobs that do not come to their end in time are left to other processes, or to the next start. */
export const stopWorkers = (graceMs: number) => {
  stopping.abort();
  return closeQueue(graceMs);
};

/** Of jobs that the library has forgotten by then. */
const forgetProgress = defineTimedWork('forget-progress', '40 3 * * *', () =>
  acrossFirms(tx => tx.delete(jobProgress).where(lt(jobProgress.savedAt, sql`now() - interval '30 days'`))),
);

const keepTrying = async (signal: AbortSignal) => {
  for (let pause = FIRST_PAUSE_MS; ; pause = PAUSE_MS) {
    await sleep(pause, undefined, { signal, ref: false }).catch(() => undefined);
    if (signal.aborted) return;
    try {
      return await workAll(await openQueue());
    } catch (error) {
      if (!signal.aborted) console.error('No jobs are done here yet:', causeOf(error));
    }
  }
};

const workAll = async (queue: PgBoss) => {
  const jobs = [...registeredJobs.values()];
  for (const job of jobs)
    if ('when' in job) {
      const options = { ...JOB_OPTIONS, tz: 'Asia/Kolkata', missed: 'once' } as const;
      await queue.schedule(queueNameOf(job.name), job.when, null, options);
    }
  for (const job of jobs)
    if ('when' in job) await work(queue, job.name, 1, ({ signal }) => job.run(signal));
    else await work(queue, job.name, job.atOnce, given => runInFirm(queue, job, given));
};

type Given = JobWithMetadata<{ firmId: string; payload: never }>;

const work = async (
  queue: PgBoss,
  jobName: string,
  atOnce: number,
  run: (given: Given) => Promise<unknown>,
) => {
  // New jobs announce themselves; asking is for those that wait for their time.
  const options = {
    includeMetadata: true,
    notifyPollingIntervalSeconds: 10,
    // One firm's long work leaves room for that of others.
    groupConcurrency: Math.ceil(atOnce * 0.6),
  } satisfies WorkOptions;
  for (let count = 0; count < atOnce; count++) {
    const worker: string = await queue.work<Given['data'], void, typeof options>(
      queueNameOf(jobName),
      options,
      async ([given]) => {
        if (given) await run(given).catch(error => reportFailure(jobName, given, causeOf(error)));
        // More may be waiting already.
        queue.notifyWorker(worker);
      },
    );
  }
};

const reportFailure = (jobName: string, { id, retryCount, retryLimit }: Given, error: unknown) => {
  const outlook = retryCount < retryLimit ? 'and will be tried again' : 'for good';
  console.error(`The job ${jobName} (${id}) failed ${outlook}:`, error);
  throw error;
};

const runInFirm = async (queue: PgBoss, job: Job, { name, id: jobId, retryCount, data, signal }: Given) => {
  const { firmId, payload } = data;
  const save = async (tx: Tx, progress: unknown) => {
    const held = await queue.touch(name, { id: jobId, retryCount }, { db: within(tx) });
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
