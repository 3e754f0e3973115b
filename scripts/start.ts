// `npm start`: builds, starts the backend with its demo people and opens the application's window.
import { join } from 'node:path';
import { buildApplication, root } from './lib/build.ts';
import { findDesktop } from './lib/desktop.ts';
import { run, runCommand, startService } from './lib/processes.ts';

const port = process.env.MORVELA_PORT ?? '47100';

/** The stand-in shows the application's pages at this address, since a plain browser knows no scheme of ours. */
const STAND_IN_ORIGIN = 'https://app.morvela.localhost';

const backendSettings = {
  MORVELA_ORIGINS: [process.env.MORVELA_ORIGINS, STAND_IN_ORIGIN].filter(Boolean).join(','),
  MORVELA_SCREENS: join(root, 'app', process.env.MORVELA_OUT ?? 'out', 'renderer'),
};

await runCommand(async () => {
  await buildApplication();
  if (await isRunning()) {
    console.log('Morvela is already running: its window comes to the front.');
    return (await openWindow()) ?? 0;
  }
  const backend = await startBackend();
  return Promise.race([openWindow().then(code => code ?? backend.ended), backend.ended]);
});

async function isRunning() {
  try {
    const answer = await fetch(`http://127.0.0.1:${port}/api/health`, { signal: AbortSignal.timeout(2000) });
    return ((await answer.json()) as { data?: { name?: string } }).data?.name === 'morvela';
  } catch {
    return false;
  }
}

/** Resolves once the backend answers; `ended` resolves with its exit code if it ends by itself. */
async function startBackend() {
  const { promise: ready, resolve: isReady } = Promise.withResolvers<void>();
  const { promise: ended, resolve: hasEnded } = Promise.withResolvers<number>();
  const backend = startService(
    process.execPath,
    [join(root, 'backend', 'src', 'main.ts')],
    { cwd: root, env: { ...process.env, ...backendSettings } },
    line => {
      console.log(line);
      if (line.startsWith('Backend: ')) isReady();
    },
  );
  backend.on('exit', code => hasEnded(code ?? 1));
  await Promise.race([
    ready,
    ended.then(() => {
      throw new Error('The backend did not start: see the messages above.');
    }),
  ]);
  return { ended };
}

/** Answers how the window ended, or nothing where none can open. */
async function openWindow() {
  const hasDisplay =
    process.platform !== 'linux' || Boolean(process.env.DISPLAY ?? process.env.WAYLAND_DISPLAY);
  if (!hasDisplay) {
    console.log(
      'There is no display here, so no window opens. The address of the screens works in any browser.',
    );
    return undefined;
  }
  const desktop = await findDesktop();
  if (!desktop) {
    console.log('No window opens: install Chromium or Chrome, or name it in MORVELA_CHROMIUM.');
    console.log('The address of the screens works in any browser.');
    return undefined;
  }
  return run(desktop.program, desktop.args, { cwd: join(root, 'app') });
}
