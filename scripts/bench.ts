// `npm run bench`: how fast Morvela is, beside a bare reference on the same machine at the same time. Names choose figures.
import { join } from 'node:path';
import { root } from './lib/build.ts';
import { run, runCommand } from './lib/processes.ts';

await runCommand(() =>
  run(process.execPath, [join(root, 'bench', 'src', 'main.ts'), ...process.argv.slice(2)]),
);
