import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { findProgram, installSystemPackages } from './browser.ts';
import { root } from './build.ts';
import type { Tally } from './checks.ts';
import { run } from './processes.ts';

type Report = {
  numPassedTests: number;
  testResults: {
    name: string;
    status: string;
    assertionResults: { status: string; fullName: string }[];
  }[];
};

/** What some tests need, by the program that shows it. Where it may not be installed, those tests are left out. */
const SERVERS = { 'redis-server': 'redis-server', dovecot: 'dovecot-imapd' };

export const runUnitTests = async (args: string[], environment?: NodeJS.ProcessEnv) => {
  const missing = Object.entries(SERVERS).flatMap(([program, name]) => (findProgram([program]) ? [] : name));
  if (missing.length > 0) await installSystemPackages(missing);
  return runVitest(args, environment);
};

/** Runs vitest with its report on this terminal and answers which tests failed. */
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
  if (code === 0 || tally.failed.length > 0) return tally;
  return { ...tally, failed: ['something outside of the tests, which the report above names'] };
};

const readTally = async (report: string): Promise<Tally> => {
  try {
    const { numPassedTests, testResults } = JSON.parse(await readFile(report, 'utf8')) as Report;
    return { passed: numPassedTests, failed: testResults.flatMap(failuresOf) };
  } catch {
    return { passed: 0, failed: ['the tests, which ended without a report'] };
  }
};

const failuresOf = ({ name, status, assertionResults }: Report['testResults'][number]) => {
  const file = relative(root, name);
  const tests = assertionResults.filter(test => test.status === 'failed');
  // A file that did not even load has none.
  if (status === 'failed' && tests.length === 0) return [file];
  return tests.map(({ fullName }) => `${file}: ${fullName}`);
};
