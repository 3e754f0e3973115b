import type { Page } from 'playwright-core';
import type { Figure } from '../figure.ts';
import { screens, withPage } from '../screens.ts';

const PATHS = [
  'dashboard',
  'inbox',
  'mdm',
  'task-triage',
  'clients',
  'circle',
  'knowledgebase',
  'finances',
  'user-management',
  'hrms',
];
const STAY_MS = 80;

export const memory: Figure = {
  name: 'memory',
  what: 'Memory after 50 rounds of ten screens, beside that after 5',
  unit: 'MB',
  goal: { atMost: 1.1 },
  measure: async () => {
    const { signedIn: storageState } = await screens();
    return withPage(
      '/#/dashboard',
      async page => {
        await page.getByRole('navigation').first().waitFor();
        await goRound(page, 5);
        const reference = await usedMemory(page);
        await goRound(page, 45);
        const ours = await usedMemory(page);
        return { ours, reference, ratio: ours / reference };
      },
      { storageState },
    );
  },
};

const goRound = async (page: Page, rounds: number) => {
  for (let round = 0; round < rounds; round++)
    for (const path of PATHS) {
      await page.evaluate(next => location.assign(`#/${next}`), path);
      await page.waitForTimeout(STAY_MS);
    }
};

const usedMemory = async (page: Page) => {
  const tools = await page.context().newCDPSession(page);
  await tools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await tools.send('Runtime.getHeapUsage');
  await tools.detach();
  return usedSize / 1e6;
};
