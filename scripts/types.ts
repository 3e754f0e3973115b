import { checkTypes } from './lib/checks.ts';
import { runCommand } from './lib/processes.ts';

await runCommand(async () => ((await checkTypes()) ? 0 : 1));
