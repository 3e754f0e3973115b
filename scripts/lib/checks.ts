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

export const checkLint = async () => {
  const codes = await Promise.all([
    run('oxlint', ['--type-aware', '--deny-warnings'], inRoot),
    // Which folder may import which.
    run('depcruise', ['--output-type', 'err-long', 'app/src/renderer/src', 'backend/src'], inRoot),
  ]);
  return codes.every(code => code === 0);
};

export const checkFormat = async () => (await run('oxfmt', ['--list-different', '.'], inRoot)) === 0;

export const checkSources = async () => {
  const [types, lint, format] = await Promise.all([checkTypes(), checkLint(), checkFormat()]);
  return [tallyOf('types', types), tallyOf('lint', lint), tallyOf('format', format)];
};

export type Tally = { passed: number; /** By their names. */ failed: string[] };

/** One check counts as one test of the tally. */
export const tallyOf = (name: string, passed: boolean): Tally => ({
  passed: Number(passed),
  failed: passed ? [] : [name],
});

/** Ends a command with what failed, where nobody has to look for it, and gives its exit code. */
export const conclude = (...tallies: Tally[]) => {
  const failed = tallies.flatMap(tally => tally.failed);
  for (const name of failed) console.log(`Failed: ${name}`);
  const passed = tallies.reduce((sum, tally) => sum + tally.passed, 0);
  console.log(`${passed} passed, ${failed.length} failed`);
  return failed.length === 0 ? 0 : 1;
};
