// `npm run check`: types, lint, format and unit tests, for every save-worthy moment.
import { addTallies, checkFormat, checkLint, checkTypes, tallyOf } from './lib/checks.ts';
import { runCommand } from './lib/processes.ts';
import { runVitest } from './lib/vitest.ts';

await runCommand(async () => {
  const [types, lint, format] = await Promise.all([checkTypes(), checkLint(), checkFormat()]);
  const { passed, failed } = addTallies([
    tallyOf(types),
    tallyOf(lint),
    tallyOf(format),
    await runVitest(process.argv.slice(2)),
  ]);
  console.log(`${passed} passed, ${failed} failed`);
  return failed === 0 ? 0 : 1;
});
