import { randomUUID } from 'node:crypto';
import { inFirm, type Tx } from '../database/database.ts';
import { defineJob, findJob, type JobRun, registerJobs, startJob } from '../jobs/jobs.ts';
import { openQueue } from '../jobs/queue.ts';

type Starter = { firmId: string; userId?: string };
type Work = (run: JobRun<number>) => unknown;
const works = new Map<string, Work>();

const testJob = defineJob('test', async (run: JobRun<number>, { work }: { work: string }) =>
  works.get(work)?.(run),
);

export const registerTestJob = () => registerJobs(testJob);

/** Starts a job that does what a test wants of it. */
export const startWork = (tx: Tx, firm: Starter, work: Work) => {
  const name = randomUUID();
  works.set(name, work);
  return startJob(tx, firm, testJob, { work: name });
};

export const aJob = async (firm: Starter, work: Work) => {
  const jobId = await inFirm(firm, tx => startWork(tx, firm, work));
  const queue = await openQueue();
  return {
    state: (asking = firm) => inFirm(asking, tx => findJob(tx, asking, testJob, jobId)),
    /** What happens to the job of a process that was not heard of for too long. */
    takeAway: () => queue.fail(testJob.name, jobId),
    /** Ends the pause before the next try. */
    hurry: async () => {
      await queue.update(testJob.name, undefined, { id: jobId, startAfter: new Date(0) });
      // Whoever comes for a new job finds the older one first.
      await inFirm(firm, tx => startWork(tx, firm, () => undefined));
    },
  };
};
