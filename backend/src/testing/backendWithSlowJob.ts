import '../database/fasterImports.ts';

// The real program with a job that makes tasks one by one, and says in each which process did: for tests that kill it.
const { setTimeout: sleep } = await import('node:timers/promises');
const { inFirm } = await import('../database/database.ts');
const { features } = await import('../features.ts');
const { defineJob, registerJobs, startJob } = await import('../jobs/jobs.ts');
const { insertTasks } = await import('../tasks/taskChanges.ts');

const STEPS = 30;
const A_DAY_MS = 86_400_000;

const slowJob = defineJob<object, number>('slow-job', async run => {
  const isBeginner = run.progress === null;
  for (let step = run.progress ?? 0; step < STEPS; step++) {
    // However long the test takes until it kills this process, something is left to do for another one.
    if (isBeginner && step === STEPS / 2) await sleep(A_DAY_MS, undefined, { signal: run.signal });
    await inFirm(run, async tx => {
      await insertTasks(tx, run.firmId, [{ title: `Step ${step} by ${process.pid}`, priority: 'LOW' }]);
      await run.save(tx, step + 1);
    });
    await sleep(100);
  }
});

features.push(app => {
  registerJobs(slowJob);
  app.post('/slow-job', { config: { right: 'member' } }, async ({ member }) => ({
    data: await inFirm(member, tx => startJob(tx, member, slowJob, {})),
  }));
});

await import('../main.ts');
