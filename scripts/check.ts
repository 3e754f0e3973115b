// `npm run check`: types, lint, format and unit tests, for every save-worthy moment.
import { checkSources, conclude } from './lib/checks.ts';
import { runCommand } from './lib/processes.ts';
import { runUnitTests } from './lib/vitest.ts';

await runCommand(async () => conclude(...(await checkSources()), await runUnitTests(process.argv.slice(2))));
