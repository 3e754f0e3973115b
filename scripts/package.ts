// `npm run package`: makes the installer for this system in `app/dist`. Options go on to electron-builder.
import { join } from 'node:path';
import { buildApplication, root } from './lib/build.ts';
import { run, runCommand } from './lib/processes.ts';

/** What installed applications call from their users' machines. */
const ADDRESSES = ['MORVELA_BACKEND_URL', 'MORVELA_UPDATE_FEED_URL'];

await runCommand(async () => {
  const missing = ADDRESSES.filter(name => URL.parse(process.env[name] ?? '')?.protocol !== 'https:');
  if (missing.length > 0) throw new Error(`Set an https address for ${missing.join(' and ')} first.`);
  await buildApplication({ MORVELA_OUT: 'out' });
  const options = ['--config', 'electron-builder.config.ts', '--publish', 'never', ...process.argv.slice(2)];
  return run('electron-builder', options, { cwd: join(root, 'app'), shell: process.platform === 'win32' });
});
