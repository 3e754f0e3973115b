// `npm run identity`: sign-ins with an identity project, tried against the provider's own emulator, which npm fetches.
import { join } from 'node:path';
import { root } from './lib/build.ts';
import { run, runCommand } from './lib/processes.ts';

const EMULATOR = 'firebase-tools@15.38.1';
const CONFIG = join(root, 'backend/src/testing/emulator.json');
const TESTS = 'vitest run --project backend src/identity/firebaseProject.test.ts';

await runCommand(() => {
  const start = ['emulators:exec', '--only', 'auth', '--project', 'demo-morvela', '--config', CONFIG];
  return run('npx', ['--yes', EMULATOR, ...start, TESTS], {
    cwd: root,
    shell: process.platform === 'win32',
  });
});
