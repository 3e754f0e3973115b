import { conclude } from './lib/checks.ts';
import { runEndToEnd } from './lib/endToEnd.ts';
import { runCommand } from './lib/processes.ts';

await runCommand(async () => conclude(await runEndToEnd(process.argv.slice(2))));
