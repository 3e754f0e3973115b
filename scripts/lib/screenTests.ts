// Set-up of every test that looks at a page.
import { configure } from '@testing-library/dom';
import { vi } from 'vitest';
import { patience } from './patience.ts';

/**
 * Says what was looked for and where in the test. The whole page would follow, and bury both: `screen.debug()`
 * still prints it.
 */
const getElementError = (message: string | null) => {
  const error = new Error(message?.split('\n\n')[0]);
  error.name = 'TestingLibraryElementError';
  Error.captureStackTrace(error, getElementError);
  return error;
};

// Both would give up after a second.
const timeout = patience(10_000);
configure({ asyncUtilTimeout: timeout, getElementError });
const { waitFor } = vi;
vi.waitFor = (callback, options = { timeout }) => waitFor(callback, options);
