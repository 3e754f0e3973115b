import { chmod, mkdir, readFile, writeFile } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { chromium } from 'playwright-core';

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
  const page = await browser.newPage();
  let seen = 0;
  return {
    page,
    /** Shows the next address that the application opens in the system. */
    showNext: async () => {
      let next: string | undefined;
      while (!next) {
        await pause(50);
        const addresses = await readFile(opened, 'utf8').catch(() => '');
        next = addresses.split('\n')[seen];
      }
      seen += 1;
      await page.goto(next);
    },
    close: () => browser.close(),
  };
};
