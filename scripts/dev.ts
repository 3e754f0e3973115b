// `npm run dev`: the application with screens that reload as they are written, and a backend that starts anew.
import { join } from 'node:path';
import { forgetBuild, root } from './lib/build.ts';
import { findDesktop, isStandIn } from './lib/desktop.ts';
import { run, runCommand, startService } from './lib/processes.ts';

await runCommand(async () => {
  const desktop = await findDesktop();
  if (!desktop)
    throw new Error('No window can open: install Chromium or Chrome, or name it in MORVELA_CHROMIUM.');
  startService(
    process.execPath,
    ['--watch-preserve-output', '--watch', join(root, 'backend', 'src', 'main.ts')],
    { cwd: root, env: { ...process.env, MORVELA_DEVELOPMENT: 'on' } },
    line => console.log(line),
  );
  await forgetBuild();
  return run('electron-vite', ['dev', '--watch'], {
    cwd: join(root, 'app'),
    // The stand-in is a script, which is started by its own first line.
    env: { ...process.env, ELECTRON_EXEC_PATH: desktop.args.find(isStandIn) ?? desktop.program },
    shell: process.platform === 'win32',
  });
});
