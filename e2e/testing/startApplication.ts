import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as pause } from 'node:timers/promises';
import { chromium, type Browser, type Page } from 'playwright-core';
import { patience } from '../../scripts/lib/patience.ts';
import { openDisplay } from './display.ts';
import { makePatient } from './openPage.ts';

export type Person = { email: string; password: string; role: string };

const repository = join(import.meta.dirname, '..', '..');

/** A folder that holds everything one person's machine keeps between two starts. */
export const newHome = () => mkdtemp(join(tmpdir(), 'morvela-e2e-'));

/** Starts the application as `npm start` does, and answers once its window shows the screens. */
export const startApplication = async (home: string) => {
  const display = await openDisplay();
  const child = spawn(process.execPath, [join(repository, 'scripts', 'start.ts')], {
    cwd: repository,
    stdio: ['ignore', 'pipe', 'inherit'],
    env: {
      ...process.env,
      ...display.environment,
      HOME: home,
      XDG_CONFIG_HOME: join(home, 'config'),
      XDG_DATA_HOME: join(home, 'data'),
      MORVELA_RUNTIME: 'stand-in',
    },
  });
  const ended = once(child, 'exit');
  const printed: string[] = [];
  createInterface({ input: child.stdout }).on('line', line => printed.push(line));

  const endAll = async (signal: NodeJS.Signals) => {
    child.kill(signal);
    await ended;
    display.close();
  };
  const { window, browser } = await attach(() => child.exitCode !== null).catch(async (error: unknown) => {
    await endAll('SIGTERM');
    throw error;
  });
  const valueOf = (label: string) =>
    printed.find(line => line.startsWith(`${label}: `))?.slice(label.length + 2) ?? '';

  return {
    window,
    /** The address of the screens, for any browser. */
    screens: valueOf('Screens'),
    /** The first demo person whose printed role has all of these words. */
    person: (...words: string[]) => findPerson(printed, words),
    stop: async (signal: NodeJS.Signals = 'SIGINT') => {
      await browser.close();
      await endAll(signal);
    },
    /** Kills the backend alone. The rest of the application then ends by itself. */
    crash: async () => {
      spawn('pkill', ['-KILL', '-P', String(child.pid), '-f', 'backend/src/main.ts']);
      await ended;
      await browser.close();
      display.close();
    },
  };
};

export type Application = Awaited<ReturnType<typeof startApplication>>;

/** What has just ended may still write for a moment: each try waits a little longer. */
export const forget = (home: string) => rm(home, { recursive: true, force: true, maxRetries: 20 });

/** Waits for the window of an application that was started on that port. */
export const attach = async (hasEnded = () => false): Promise<{ browser: Browser; window: Page }> => {
  for (const giveUpAt = Date.now() + patience(200_000); Date.now() < giveUpAt; await pause(250)) {
    if (hasEnded()) throw new Error('The application ended before its window opened.');
    const browser = await chromium
      .connectOverCDP(`http://127.0.0.1:${process.env.MORVELA_DEBUG_PORT}`)
      .catch(() => null);
    const window = browser
      ?.contexts()[0]
      ?.pages()
      .find(page => page.url().startsWith('https://app.morvela'));
    if (!browser || !window) {
      await browser?.close();
      continue;
    }
    // The window answers the question whether its page may be left by itself.
    window.on('dialog', () => {});
    await makePatient(window);
    return { browser, window };
  }
  throw new Error('No window of the application opened.');
};

const findPerson = (printed: string[], words: string[]): Person => {
  for (const line of printed) {
    const [, email, password, role] = /^Sign in: (\S+) \/ (\S+) \((.*)\)$/.exec(line) ?? [];
    if (email && password && role && words.every(word => role.includes(word)))
      return { email, password, role };
  }
  throw new Error(`No demo person is a ${words.join(', ')}`);
};
