// `npm test`: everything that must hold before a change is handed on.
import { checkSources, conclude } from './lib/checks.ts';
import { runEndToEnd } from './lib/endToEnd.ts';
import { runCommand } from './lib/processes.ts';
import { runUnitTests } from './lib/vitest.ts';

await runCommand(async () =>
  conclude(...(await checkSources()), await runUnitTests([]), await runEndToEnd()),
);
