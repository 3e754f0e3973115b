import { mkdtempSync, rmSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import tailwind from '@tailwindcss/vite';
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { build } from 'vite';
import { findBrowser, installSystemPackages } from '../../scripts/lib/browser.ts';
import { buildApplication, root } from '../../scripts/lib/build.ts';
import { serveFromMemory } from './serveFromMemory.ts';
import { servers } from './servers.ts';

/** The build has to know it. */
const PORT = 47_195;
const ORIGIN = `http://127.0.0.1:${PORT}`;
const OUT = 'out/bench';

let opened: ReturnType<typeof open> | undefined;

/** A browser, the built screens and the pages that they are measured against. */
export const screens = () => (opened ??= open());

const open = async () => {
  if (!findBrowser()) await installSystemPackages(['chromium']);
  const executablePath = findBrowser();
  if (!executablePath) throw new Error('Install Chromium or Chrome, or name it in MORVELA_CHROMIUM.');
  await buildApplication({ MORVELA_OUT: OUT, MORVELA_BACKEND_URL: ORIGIN });
  const pages = await buildPages();
  const { backend } = await servers();
  await serveFromMemory(PORT, [join(root, 'app', OUT, 'renderer'), pages], backend);
  const browser = await chromium.launch({ executablePath });
  return { browser, signedIn: await signIn(browser) };
};

const buildPages = async () => {
  const folder = mkdtempSync(join(tmpdir(), 'morvela-bench-pages-'));
  process.on('exit', () => rmSync(folder, { recursive: true, force: true }));
  const pages = join(import.meta.dirname, '../pages');
  for (const page of ['empty', 'textBox', 'rows'])
    await build({
      configFile: false,
      logLevel: 'error',
      root: pages,
      plugins: page === 'rows' ? [tailwind()] : [],
      build: {
        outDir: folder,
        emptyOutDir: false,
        target: 'chrome140',
        chunkSizeWarningLimit: 2000,
        rollupOptions: { input: join(pages, `${page}.html`) },
      },
    });
  return folder;
};

/** What the browser remembers of a person who has signed in. */
const signIn = async (browser: Browser) => {
  const { demoPasswords } = await servers();
  const [[email, password] = ['', '']] = Object.entries<string>(
    JSON.parse(await readFile(demoPasswords, 'utf8')),
  );
  const context = await browser.newContext();
  const page = await context.newPage();
  await page.goto(ORIGIN);
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Password', { exact: true }).fill(password);
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();
  await page.getByRole('navigation').first().waitFor();
  const state = await context.storageState();
  await context.close();
  return state;
};

type Options = Pick<BrowserContextOptions, 'storageState'>;

/** Opens a page in a browser that knows nothing of earlier visits. */
export const withPage = async <Result>(
  path: string,
  measure: (page: Page) => Promise<Result>,
  options: Options = {},
) => {
  const { browser } = await screens();
  const context = await browser.newContext({ viewport: { width: 1440, height: 900 }, ...options });
  try {
    const page = await context.newPage();
    await page.addInitScript(watchForPaint);
    await page.goto(`${ORIGIN}${path}`, { waitUntil: 'commit' });
    return await measure(page);
  } finally {
    await context.close();
  }
};

/** The milliseconds from asking for the page until an element of it has been painted. */
export const timeToPaint = (path: string, selector: string, options?: Options) =>
  withPage(path, page => page.evaluate(wanted => paintedWith(wanted), selector), options);

const watchForPaint = () => {
  globalThis.paintedWith = selector =>
    new Promise(resolve => {
      const look = () => {
        if (!document.querySelector(selector)) return;
        changes.disconnect();
        requestAnimationFrame(() => setTimeout(() => resolve(performance.now())));
      };
      const changes = new MutationObserver(look);
      changes.observe(document, { childList: true, subtree: true });
      look();
    });
};

declare global {
  var paintedWith: (selector: string) => Promise<number>;
}
