import { compare } from '../compare.ts';
import type { Figure } from '../figure.ts';
import { screens, timeToPaint } from '../screens.ts';

export const taskPage: Figure = {
  name: 'task-list',
  what: 'The task list until its rows are painted, beside an empty React page',
  unit: 'ms',
  goal: { atMost: 5.5 },
  measure: async () => {
    const { signedIn: storageState } = await screens();
    return compare(
      () => timeToPaint('/#/task-triage', 'tbody tr', { storageState }),
      () => timeToPaint('/empty.html', 'h1'),
    );
  },
};
