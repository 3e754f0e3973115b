import { findBrowser, findProgram, installSystemPackages } from './browser.ts';
import { buildApplication } from './build.ts';
import { tallyOf, type Tally } from './checks.ts';
import { runVitest } from './vitest.ts';

/** The tests' build talks to a backend of its own, beside a running application. */
const settings = {
  MORVELA_PORT: '47190',
  MORVELA_OUT: 'out/e2e',
  // The tests have a provider of accounts of their own.
  MORVELA_GOOGLE_CLIENT_ID: 'morvela-e2e',
  MORVELA_GOOGLE_CLIENT_IDS: 'morvela-e2e',
  MORVELA_GOOGLE_AUTH_URL: 'http://127.0.0.1:47192/consent',
  MORVELA_GOOGLE_TOKEN_URL: 'http://127.0.0.1:47192/token',
  MORVELA_GOOGLE_KEYS_URL: 'http://127.0.0.1:47192/certs',
  // And a place of their own for error reports.
  MORVELA_SENTRY_DSN: 'http://key@127.0.0.1:47193/1',
};

/** Drives the built application in a real browser. */
export const runEndToEnd = async (args: string[] = []): Promise<Tally> => {
  if (!(await hasBrowser())) {
    console.error(
      'The end-to-end tests need Chromium or Chrome: install it, or name it in MORVELA_CHROMIUM.',
    );
    return tallyOf(false);
  }
  await buildApplication(settings);
  const environment = { ...settings, MORVELA_CHROMIUM: findBrowser() };
  return runVitest(['--config', 'e2e/vitest.config.ts', ...args], environment);
};

const hasBrowser = async () => {
  const wanted = [findBrowser() ? [] : ['chromium'], needsDisplay() ? ['xvfb'] : []].flat();
  if (wanted.length > 0) await installSystemPackages(wanted);
  return Boolean(findBrowser());
};

const needsDisplay = () => process.platform === 'linux' && !findProgram(['Xvfb']);
