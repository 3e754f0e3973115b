import type { Page } from 'playwright-core';

const question = (page: Page) => page.getByRole('button', { name: /^(Not now|Got it)$/ });

/** Puts off the question whether somebody checks in, whenever it comes. It may go by itself while it is being answered. */
export const skipCheckIn = (page: Page) =>
  page.addLocatorHandler(question(page), button => button.click({ timeout: 1000 }).catch(() => {}));

/** It comes a moment after the first screen, and not on holidays. */
export const afterCheckIn = async (page: Page, comesWithinMs: number) => {
  await question(page)
    .click({ timeout: comesWithinMs })
    .catch(() => {});
  await question(page).waitFor({ state: 'hidden' });
};
