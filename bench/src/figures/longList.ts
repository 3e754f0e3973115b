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

/** The time between two frames that only one in twenty exceeds, while every frame moves the rows on. */
const scroll = async (page: Page) => {
  await page.waitForLoadState();
  await page.evaluate(() => globalThis.mounted);
  const times = await page.evaluate(
    () =>
      new Promise<number[]>((resolve, reject) => {
        const box = document.querySelector('[data-plain], .ant-table-tbody-virtual-holder')!;
        const frames: number[] = [];
        const moveOn = (time: number) => {
          frames.push(time);
          box.scrollTop = frames.length * 100;
          if (frames.length <= 60) requestAnimationFrame(moveOn);
          else if (box.scrollTop < 5000) reject(new Error(`The rows stay at ${box.scrollTop}`));
          else resolve(frames);
        };
        requestAnimationFrame(moveOn);
      }),
  );
  return quantile(
    times.slice(1).map((time, index) => time - times[index]!),
    0.95,
  );
};
