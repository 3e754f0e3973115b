import { findBrowser, findProgram, installSystemPackages } from './browser.ts';
import { buildApplication } from './build.ts';
import { tallyOf, type Tally } from './checks.ts';
import { runVitest } from './vitest.ts';

/** The tests' build talks to a backend of its own, beside a running application. */
const settings = { MORVELA_PORT: '47190', MORVELA_OUT: 'out/e2e' };

/** Drives the built application in a real browser. */
export const runEndToEnd = async (args: string[] = []): Promise<Tally> => {
  if (!(await hasBrowser())) {
    console.error(
      'The end-to-end tests need Chromium or Chrome: install it, or name it in MORVELA_CHROMIUM.',
    );
    return tallyOf(false);
  }
  await buildApplication(settings);
  return runVitest(['--config', 'e2e/vitest.config.ts', ...args], settings);
};

const hasBrowser = async () => {
  const wanted = [findBrowser() ? [] : ['chromium'], needsDisplay() ? ['xvfb'] : []].flat();
  if (wanted.length > 0) await installSystemPackages(wanted);
  return Boolean(findBrowser());
};

const needsDisplay = () => process.platform === 'linux' && !findProgram(['Xvfb']);
