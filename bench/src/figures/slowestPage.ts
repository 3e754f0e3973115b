import { compare, median, timed } from '../compare.ts';
import type { Figure } from '../figure.ts';
import { LAST_PAGE, longTaskList } from '../longTaskList.ts';

export const slowestPage: Figure = {
  name: 'slowest-page',
  what: 'The slowest page of 100,000 tasks, beside the first',
  unit: 'ms',
  goal: { atMost: 5 },
  measure: async () => {
    const { readPage } = await longTaskList();
    const timeOf = (page: number) => timed(() => readPage(page));
    let slowest = { page: 1, ms: 0 };
    for (const part of [0.1, 0.25, 0.4, 0.5, 0.6, 0.75, 0.9, 1]) {
      const page = LAST_PAGE * part;
      const times: number[] = [];
      for (let count = 0; count < 7; count++) times.push(await timeOf(page));
      if (median(times) > slowest.ms) slowest = { page, ms: median(times) };
    }
    return compare(
      () => timeOf(slowest.page),
      () => timeOf(1),
      50,
    );
  },
};
