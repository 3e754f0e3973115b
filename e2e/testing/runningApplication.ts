import { chromium, type Browser } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, onTestFailed } from 'vitest';
import { forget, newHome, startApplication, type Application } from './startApplication.ts';

type Running = {
  home: string;
  application: Application;
  /** For further people, each in a browser of their own. */
  browser: Browser;
  restart: () => Promise<void>;
  /** Kills the backend, and starts the application again after what happens meanwhile. */
  crash: (meanwhile: () => Promise<void>) => Promise<void>;
};

/** Starts the application on a new machine before the tests of a file, and ends it after them. */
export const runningApplication = () => {
  const running = {
    restart: async () => {
      await running.application.stop();
      running.application = await startApplication(running.home);
    },
    crash: async meanwhile => {
      await running.application.crash();
      await meanwhile();
      running.application = await startApplication(running.home);
    },
  } as Running;
  beforeAll(async () => {
    running.home = await newHome();
    running.application = await startApplication(running.home);
    running.browser = await chromium.launch({ executablePath: process.env.MORVELA_CHROMIUM });
  });
  beforeEach(() =>
    onTestFailed(async () => {
      const text = running.application.window.innerText('body', { timeout: 5000 });
      console.error(`The window showed:\n${await text.catch(String)}`);
    }),
  );
  afterAll(async () => {
    await running.browser?.close();
    await running.application?.stop();
    await forget(running.home);
  });
  return running;
};
