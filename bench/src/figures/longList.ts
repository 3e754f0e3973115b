import type { Page } from 'playwright-core';
import { compare, quantile } from '../compare.ts';
import type { Figure } from '../figure.ts';
import { withPage } from '../screens.ts';

export const mounting: Figure = {
  name: 'mounting',
  what: 'A list of 100,000 rows until it is painted, beside one of 20',
  unit: 'ms',
  goal: { atMost: 1.3 },
  measure: () =>
    compare(
      () => mount(100_000),
      () => mount(20),
    ),
};

const mount = (rows: number) =>
  withPage(`/rows.html?rows=${rows}`, async page => {
    await page.waitForLoadState();
    return page.evaluate(() => globalThis.mounted);
  });

export const scrolling: Figure = {
  name: 'scrolling',
  what: 'The slowest frames in 100,000 rows that are scrolled, beside 200 plain rows',
  unit: 'ms',
  goal: { atMost: 1.2 },
  measure: () =>
    compare(
      () => withPage('/rows.html?rows=100000', scroll),
      () => withPage('/rows.html?rows=200&plain', scroll),
    ),
};

const TURNS_OF_WHEEL = 60;

/** The time between two frames that only one in twenty exceeds. */
const scroll = async (page: Page) => {
  await page.waitForLoadState();
  await page.evaluate(() => globalThis.mounted);
  await page.mouse.move(400, 300);
  const frames = await page.evaluateHandle(() => {
    const times: number[] = [];
    const note = (time: number) => {
      times.push(time);
      requestAnimationFrame(note);
    };
    requestAnimationFrame(note);
    return times;
  });
  for (let turn = 0; turn < TURNS_OF_WHEEL; turn++) await page.mouse.wheel(0, 120);
  const times = await frames.jsonValue();
  return quantile(
    times.slice(1).map((time, index) => time - times[index]!),
    0.95,
  );
};
