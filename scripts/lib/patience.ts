import { availableParallelism, loadavg } from 'node:os';

const MOST_STRAIN = 4;

/** How long a test may wait. Only what hangs shall fail, and a busy machine takes longer for everything. */
export const patience = (ms: number) => {
  const strain = loadavg()[0]! / availableParallelism();
  return ms * Math.min(Math.max(strain, 1), MOST_STRAIN);
};

/** The limits of a project's tests, unless one of them sets its own. */
export const limits = {
  testTimeout: patience(120_000),
  hookTimeout: patience(120_000),
  expect: { poll: { timeout: patience(10_000) } },
};
