import { join } from 'node:path';
import { root } from './build.ts';
import { run } from './processes.ts';

const PROJECTS = [
  '.',
  'app/tsconfig.host.json',
  'app/tsconfig.screens.json',
  'morvela-ui',
  'contract',
  'backend',
  'electron-stand-in',
  'e2e',
  'bench',
];

const inRoot = { cwd: root, shell: process.platform === 'win32' };

export const checkTypes = async () => {
  const codes = await Promise.all(PROJECTS.map(project => run('tsc', ['-p', join(root, project)], inRoot)));
  return codes.every(code => code === 0);
};

export const checkLint = async () => (await run('oxlint', ['--type-aware', '--deny-warnings'], inRoot)) === 0;

export const checkFormat = async () => (await run('oxfmt', ['--list-different', '.'], inRoot)) === 0;

export type Tally = { passed: number; failed: number };

/** One check counts as one test of the tally. */
export const tallyOf = (passed: boolean): Tally => ({ passed: Number(passed), failed: Number(!passed) });

export const addTallies = (tallies: Tally[]): Tally => ({
  passed: tallies.reduce((sum, tally) => sum + tally.passed, 0),
  failed: tallies.reduce((sum, tally) => sum + tally.failed, 0),
});
