import type { Browser, Page } from 'playwright-core';
import { patience } from '../../scripts/lib/patience.ts';

/** A page with a store of its own, as at a browser that nobody has used before. */
export const openPage = async (browser: Browser) => {
  const page = await browser.newPage();
  await makePatient(page);
  return page;
};

/** It gives everything the time that this machine needs. */
export const makePatient = async (page: Page) => {
  page.context().setDefaultTimeout(patience(60_000));
  await putOffCheckIn(page);
};

/**
 * The dashboard asks some people whether they check in, at a moment of its own. A click puts that off first. It would
 * still close a menu, and take the keyboard from whoever types or speaks: leave the dashboard before.
 */
const putOffCheckIn = (page: Page) =>
  page.addLocatorHandler(
    page.getByRole('button', { name: /^(Not now|Got it)$/ }),
    // It may go by itself while it is being answered, and comes here again if it is still there.
    button => button.click({ timeout: patience(1000) }).catch(() => {}),
    { noWaitAfter: true },
  );
