import { count, eq } from 'drizzle-orm';
import { expect, test, vi } from 'vitest';
import { patience } from '../../../scripts/lib/patience.ts';
import { inFirm } from '../database/database.ts';
import { firms } from '../firms/firmTable.ts';
import { conflict } from '../http/refusals.ts';
import { members } from '../users/userTables.ts';
import { aFirm } from '../testing/aFirm.ts';
import { aJob, startWork } from '../testing/aJob.ts';

const waits = { timeout: patience(30_000) };

test('a job exists exactly if the change that wants it does', async () => {
  const firm = await aFirm();
  const [done, undone] = [vi.fn<() => void>(), vi.fn<() => void>()];
  const failing = inFirm(firm, async tx => {
    await startWork(tx, firm, undone);
    throw new Error('The change is undone');
  });
  await expect(failing).rejects.toThrow('undone');
  await inFirm(firm, tx => startWork(tx, firm, done));
  await vi.waitFor(() => expect(done).toHaveBeenCalledOnce(), waits);
  expect(undone).not.toHaveBeenCalled();
});

test('a job sees its own firm alone, and other firms learn nothing of it', async () => {
  const [firm, other] = [await aFirm(), await aFirm()];
  const job = await aJob(firm, run =>
    inFirm(run, async tx => {
      const [seen] = await tx.select({ count: count() }).from(firms);
      await run.save(tx, seen?.count ?? 0);
    }),
  );
  await vi.waitFor(async () => expect(await job.state()).toEqual({ status: 'DONE', progress: 1 }), waits);
  expect(await job.state(other)).toBeNull();
});

test('a failure is tried again, a refusal is not, and who started it is known as they are by then', async () => {
  const person = await (await aFirm()).person('STAFF');
  const names: string[] = [];
  const job = await aJob({ ...person, userId: person.id }, async run => {
    names.push((await run.findStarter()).name);
    throw names.length === 1 ? new Error('The line was busy') : conflict('This exists already');
  });
  await vi.waitFor(() => expect(names).toHaveLength(1), waits);
  await vi.waitFor(async () => expect(await job.state()).toMatchObject({ status: 'WAITING' }), waits);
  await inFirm(person, tx => tx.update(members).set({ name: 'Renamed' }));
  await job.hurry();
  await vi.waitFor(async () => expect(await job.state()).toMatchObject({ status: 'FAILED' }), waits);
  expect(names).toEqual(['Test STAFF', 'Renamed']);
});

test('who takes a job over goes on after its last step, and the one before changes nothing more', async () => {
  const firm = await aFirm();
  const takenAway = Promise.withResolvers<void>();
  const lostStep = vi.fn<() => void>();
  const job = await aJob(firm, async run => {
    const takeStep = (name: string, progress: number) =>
      inFirm(run, async tx => {
        await tx.update(firms).set({ name }).where(eq(firms.id, firm.id));
        await run.save(tx, progress);
      });
    if (run.progress) return takeStep('By the second', run.progress + 1);
    await takeStep('By the first', 1);
    await takenAway.promise;
    return takeStep('By the first, too late', 2).catch(lostStep);
  });
  await vi.waitFor(async () => expect(await job.state()).toEqual({ status: 'RUNNING', progress: 1 }), waits);
  await job.takeAway();
  await job.hurry();
  await vi.waitFor(async () => expect(await job.state()).toEqual({ status: 'DONE', progress: 2 }), waits);
  takenAway.resolve();
  await vi.waitFor(() => expect(lostStep).toHaveBeenCalledOnce(), waits);
  const [{ name } = {}] = await inFirm(firm, tx => tx.select().from(firms));
  expect(name).toBe('By the second');
});
