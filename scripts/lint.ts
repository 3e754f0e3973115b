import { checkFormat, checkLint } from './lib/checks.ts';
import { runCommand } from './lib/processes.ts';

await runCommand(async () => ((await checkLint()) && (await checkFormat()) ? 0 : 1));
