import { spawn, type ChildProcess, type SpawnOptions } from 'node:child_process';
import { createInterface } from 'node:readline';

const started = new Set<ChildProcess>();

/** Runs a command to its end with its output on this terminal; answers its exit code. */
export const run = (command: string, args: string[], options: SpawnOptions = {}) =>
  new Promise<number>((resolve, reject) => {
    const child = keep(spawn(command, args, { stdio: 'inherit', ...options }));
    child.on('error', reject);
    child.on('exit', code => resolve(code ?? 1));
  });

/** Starts a service that lives as long as this process, and hands every line it prints to `onLine`. */
export const startService = (
  command: string,
  args: string[],
  options: SpawnOptions,
  onLine: (line: string) => void,
) => {
  const child = keep(spawn(command, args, { ...options, stdio: ['ignore', 'pipe', 'inherit'] }));
  createInterface({ input: child.stdout! }).on('line', onLine);
  return child;
};

const keep = (child: ChildProcess) => {
  started.add(child);
  child.on('exit', () => started.delete(child));
  return child;
};

const exited = (child: ChildProcess) =>
  child.exitCode !== null || child.signalCode !== null
    ? Promise.resolve()
    : new Promise<void>(resolve => {
        child.once('exit', () => resolve());
      });

/** A backend that is killed while it closes its database leaves that behind, and a busy machine takes its time. */
const STOPPING_MS = 30_000;

/** Ends one service and waits for it; one that does not listen is killed in the end. */
export const stopService = async (child: ChildProcess) => {
  child.kill('SIGTERM');
  const force = setTimeout(() => child.kill('SIGKILL'), STOPPING_MS);
  await exited(child);
  clearTimeout(force);
};

/** Ends everything that this process started, the latest first. */
export const stopEverything = async () => {
  for (const child of [...started].toReversed()) await stopService(child);
};

/** Runs `command` until it ends or this process is told to stop; nothing that it started stays behind. */
export const runCommand = async (command: () => Promise<number>) => {
  let stopping = false;
  const stop = async (code: number) => {
    if (stopping) return;
    stopping = true;
    await stopEverything();
    process.exit(code);
  };
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => void stop(0));
  try {
    await stop(await command());
  } catch (error) {
    console.error(error instanceof Error ? error.message : error);
    await stop(1);
  }
};
