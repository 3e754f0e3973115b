// `npm test`: everything that must hold before a change is handed on.
import { addTallies, checkFormat, checkLint, checkTypes, tallyOf } from './lib/checks.ts';
import { runEndToEnd } from './lib/endToEnd.ts';
import { runCommand } from './lib/processes.ts';
import { runVitest } from './lib/vitest.ts';

await runCommand(async () => {
  const [types, lint, format] = await Promise.all([checkTypes(), checkLint(), checkFormat()]);
  const unit = await runVitest([]);
  const endToEnd = await runEndToEnd();
  const { passed, failed } = addTallies([tallyOf(types), tallyOf(lint), tallyOf(format), unit, endToEnd]);
  console.log(`${passed} passed, ${failed} failed`);
  return failed === 0 ? 0 : 1;
});
