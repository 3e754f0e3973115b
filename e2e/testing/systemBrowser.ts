import { chmod, mkdir, readFile, writeFile } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import { chromium } from 'playwright-core';
import { vi } from 'vitest';
import { patience } from '../../scripts/lib/patience.ts';
import { openPage } from './openPage.ts';

/**
 * Starts the browser that the system opens addresses in, apart from the application's own. Both get the options. It
 * has to be there before the application, which finds the way to it in its environment.
 */
export const startSystemBrowser = async (home: string, options: string[]) => {
  const program = process.env.MORVELA_CHROMIUM!;
  const folder = join(home, 'bin');
  const opened = join(home, 'opened-addresses');
  const scripts = {
    'xdg-open': `echo "$1" >> '${opened}'`,
    browser: `exec '${program}' '${options.join("' '")}' "$@"`,
  };
  await mkdir(folder);
  for (const [name, command] of Object.entries(scripts)) {
    await writeFile(join(folder, name), `#!/bin/sh\n${command}\n`);
    await chmod(join(folder, name), 0o755);
  }
  process.env.PATH = `${folder}${delimiter}${process.env.PATH}`;
  process.env.MORVELA_CHROMIUM = join(folder, 'browser');

  const browser = await chromium.launch({ executablePath: program, args: options });
  const page = await openPage(browser);
  let seen = 0;
  return {
    page,
    /** Shows the next address that the application opens in the system. */
    showNext: async () => {
      const findNext = async () => (await readFile(opened, 'utf8').catch(() => '')).split('\n')[seen];
      const next = await vi.waitUntil(findNext, { timeout: patience(60_000) });
      seen += 1;
      await page.goto(next);
    },
    close: () => browser.close(),
  };
};
