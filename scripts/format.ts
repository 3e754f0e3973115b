import { root } from './lib/build.ts';
import { run, runCommand } from './lib/processes.ts';

await runCommand(() => run('oxfmt', ['.'], { cwd: root, shell: process.platform === 'win32' }));
