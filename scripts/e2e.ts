import { runCommand } from './lib/processes.ts';
import { runEndToEnd } from './lib/endToEnd.ts';

await runCommand(async () => {
  const { passed, failed } = await runEndToEnd(process.argv.slice(2));
  console.log(`${passed} passed, ${failed} failed`);
  return failed === 0 ? 0 : 1;
});
