import { compare, timed } from '../compare.ts';
import type { Figure } from '../figure.ts';
import { longTaskList, PAGE_SIZE } from '../longTaskList.ts';

export const taskAnswer: Figure = {
  name: 'task-answer',
  what: 'The first 20 of 100,000 tasks with their total, beside the two bare queries',
  unit: 'ms',
  goal: { atMost: 3 },
  measure: async () => {
    const { firmId, database, readPage } = await longTaskList();
    const ask = (name: string, text: string) => database.query({ name, text, values: [firmId] });
    return compare(
      () => timed(() => readPage(1)),
      () =>
        timed(async () => {
          await ask('page', `select * from tasks where firm_id = $1 order by number desc limit ${PAGE_SIZE}`);
          await ask('count', 'select count(*) from tasks where firm_id = $1');
        }),
      50,
    );
  },
};
