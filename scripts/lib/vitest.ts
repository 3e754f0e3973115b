import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { root } from './build.ts';
import type { Tally } from './checks.ts';
import { run } from './processes.ts';

/** Runs vitest with its report on this terminal and answers how many tests passed and failed. */
export const runVitest = async (args: string[], environment: NodeJS.ProcessEnv = {}): Promise<Tally> => {
  const folder = await mkdtemp(join(tmpdir(), 'morvela-tests-'));
  const report = join(folder, 'report.json');
  const code = await run(
    'vitest',
    ['run', '--reporter=default', '--reporter=json', `--outputFile.json=${report}`, ...args],
    {
      cwd: root,
      env: { ...process.env, ...environment },
      shell: process.platform === 'win32',
    },
  );
  const tally = await readTally(report);
  await rm(folder, { recursive: true, force: true });
  // A file that did not even load, or an error outside any test, fails the run without a failed test of its own.
  return code !== 0 && tally.failed === 0 ? { ...tally, failed: 1 } : tally;
};

const readTally = async (report: string): Promise<Tally> => {
  try {
    const { numPassedTests, numFailedTests } = JSON.parse(await readFile(report, 'utf8'));
    return { passed: numPassedTests, failed: numFailedTests };
  } catch {
    return { passed: 0, failed: 1 };
  }
};
