import { expect, vi } from 'vitest';
import { querySystem } from '../database/database.ts';
import { PATIENCE } from './openWindow.ts';

/** What earlier tests left to do would come in the middle of this one. */
export const endEarlierJobs = () =>
  vi.waitFor(async () => {
    await querySystem('drop-jobs', `delete from jobs.job where state in ('created', 'retry')`, []);
    const left = `select name from jobs.job where state in ('created', 'retry', 'active')`;
    expect((await querySystem('left-jobs', left, [])).rows).toEqual([]);
  }, PATIENCE);
