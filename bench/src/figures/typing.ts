import type { Page } from 'playwright-core';
import { compare, quantile } from '../compare.ts';
import type { Figure } from '../figure.ts';
import { screens, withPage } from '../screens.ts';

const TEXT = 'The ledger of March is attached, please look at it.';

export const typing: Figure = {
  name: 'typing',
  what: 'The slowest keys until their letter shows in a comment on a task, beside a bare text box',
  unit: 'ms',
  goal: { atMost: 1.5 },
  measure: async () => {
    const { signedIn: storageState } = await screens();
    return compare(
      () =>
        withPage(
          '/#/task-triage',
          async page => {
            await page.locator('tbody tr').first().click();
            return typeInto(page);
          },
          { storageState },
        ),
      () => withPage('/textBox.html', typeInto),
    );
  },
};

/** The time from a key to its frame that only one in twenty exceeds. */
const typeInto = async (page: Page) => {
  await page.locator('textarea').last().focus();
  const times = await page.evaluateHandle(() => {
    const times: number[] = [];
    addEventListener(
      'keydown',
      ({ timeStamp }) =>
        requestAnimationFrame(() => setTimeout(() => times.push(performance.now() - timeStamp))),
      true,
    );
    return times;
  });
  await page.keyboard.type(TEXT, { delay: 20 });
  return quantile(await times.jsonValue(), 0.95);
};
