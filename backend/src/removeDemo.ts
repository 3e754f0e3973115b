// `npm run remove-demo`
import { removeDemoData } from './demo/removeDemoData.ts';
import { runCommand } from './onboarding/command.ts';

await runCommand(async () => {
  const count = await removeDemoData();
  return count > 0
    ? `${count} demo firms are gone for good, with everything in them.`
    : 'There is no demo firm here, and none will come.';
});
