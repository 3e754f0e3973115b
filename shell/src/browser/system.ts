import { spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';

const OPENERS: Partial<Record<NodeJS.Platform, string[]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

export const shell = {
  openExternal: (address: string) =>
    new Promise<void>((resolve, reject) => {
      const [program, ...args] = OPENERS[process.platform] ?? ['xdg-open'];
      const child = spawn(program!, [...args, address], { stdio: 'ignore', detached: true });
      child.on('spawn', resolve).on('error', reject).unref();
    }),
};

/** The browser has a context menu of its own, so the application is never asked for one. */
export const Menu = { buildFromTemplate: () => ({ popup: () => {} }) };

const TICK_MS = 10_000;

/** Time that is missing between two ticks was slept away. The start of a sleep can't be noticed. */
const watchSleep = () => {
  const events = new EventEmitter();
  let lastTick = Date.now();
  setInterval(() => {
    const now = Date.now();
    if (now - lastTick > 3 * TICK_MS) events.emit('resume');
    lastTick = now;
  }, TICK_MS).unref();
  return events;
};

export const powerMonitor = watchSleep();
