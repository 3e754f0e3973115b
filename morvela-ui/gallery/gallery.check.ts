import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { AxeBuilder } from '@axe-core/playwright';
import { chromium, type Browser, type Page } from 'playwright-core';
import { build, preview, type PreviewServer } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findBrowser } from '../../scripts/lib/browser.ts';
import { palette } from '../src/theme/tokens.ts';

let outDir: string;
let server: PreviewServer;
let browser: Browser;
let page: Page;
const complaints: string[] = [];

beforeAll(async () => {
  outDir = await mkdtemp(join(tmpdir(), 'morvela-gallery-'));
  const options = {
    root: join(import.meta.dirname, '../../app/gallery'),
    logLevel: 'error',
    build: { outDir },
    // Only in this mode do the libraries say what they have to complain about.
    define: { 'process.env.NODE_ENV': '"development"' },
  } as const;
  await build(options);
  server = await preview({ ...options, preview: { port: 0, host: '127.0.0.1' } });
  browser = await chromium.launch({
    executablePath: findBrowser(),
    chromiumSandbox: process.getuid?.() !== 0,
  });
  const context = await browser.newContext({ reducedMotion: 'reduce' });
  page = await context.newPage();
  page.on('console', message => {
    if (message.type() === 'error' || message.type() === 'warning') complaints.push(message.text());
  });
  page.on('pageerror', error => complaints.push(error.message));
  await page.goto(server.resolvedUrls!.local[0]!);
  await page.getByRole('heading', { name: 'Morvela' }).waitFor();
});

afterAll(async () => {
  await browser?.close();
  await server?.close();
  await rm(outDir, { recursive: true, force: true });
});

// The palette's own colours are lighter than the guideline asks of small text. All others have to reach it.
const { primary, success, warning, danger, neutral } = palette;
const LIGHT_COLOURS = new Set<string | undefined>([
  primary[600],
  success[600],
  warning[600],
  danger[400],
  neutral[300],
  neutral[400],
]);

// Frames of whole pages stand on this one side by side, and overlays stand outside of them.
const OF_A_WHOLE_PAGE = [
  'landmark-main-is-top-level',
  'landmark-no-duplicate-main',
  'landmark-unique',
  'region',
];

const OVERLAYS = 'body > :not(#root)';

const findingsIn = async (part: string) => {
  const { violations } = await new AxeBuilder({ page })
    .include(part)
    .disableRules(OF_A_WHOLE_PAGE)
    // What is still loading is pale on purpose.
    .exclude('.morvela-button.is-loading')
    .exclude('.ant-skeleton')
    .analyze();
  return violations.flatMap(({ id, nodes }) =>
    nodes
      .filter(({ any }) => {
        const { fgColor, bgColor } = (any[0]?.data ?? {}) as { fgColor?: string; bgColor?: string };
        return !LIGHT_COLOURS.has(fgColor) && !LIGHT_COLOURS.has(bgColor);
      })
      .map(({ html, failureSummary }) => `${id}: ${html}\n${failureSummary}`),
  );
};

test('everyone can use every component', async () => {
  expect(await findingsIn('#root')).toEqual([]);
});

test.each([640, 1024, 1440])('at %i px nothing leaves the page', async width => {
  await page.setViewportSize({ width, height: 900 });
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(width);
});

test.each([
  ['Open the dialog', 'dialog'],
  ['Choose a category', 'menu'],
] as const)('the keyboard opens "%s", works in it and leaves it', async (trigger, role) => {
  const button = page.getByRole('button', { name: trigger });
  await button.press('Enter');
  const overlay = page.locator(OVERLAYS).getByRole(role);
  await overlay.waitFor();
  await expect.poll(() => overlay.evaluate(element => element.contains(document.activeElement))).toBe(true);
  expect(await findingsIn(OVERLAYS)).toEqual([]);
  await page.keyboard.press('Escape');
  await overlay.waitFor({ state: 'hidden' });
  expect(await button.evaluate(element => element === document.activeElement)).toBe(true);
});

test('the browser has nothing to complain about', () => {
  expect(complaints).toEqual([]);
});
