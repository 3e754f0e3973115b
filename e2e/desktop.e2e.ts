import { readFile } from 'node:fs/promises';
import { expect, test } from 'vitest';
import { runningApplication } from './testing/runningApplication.ts';

const running = runningApplication();

test('a document opens in a window of its own, which knows nothing of the application', async () => {
  const { window, screens } = running.application;
  const opened = window.context().waitForEvent('page');
  await window.evaluate(`api.assets.openViewer('${screens}/api/health')`);
  const viewer = await opened;
  await viewer.waitForURL(`${screens}/api/health`);
  expect(await viewer.evaluate('[typeof api, opener]')).toEqual(['undefined', null]);
  await viewer.close();
  await window.getByRole('heading', { name: 'Sign in to Morvela' }).waitFor();
});

test('what the screens save lands in the file that they are told', async () => {
  const { window } = running.application;
  const file = await window.evaluate(`api.fs.saveFile('fees.csv', new TextEncoder().encode('Fee\\n₹5,000'))`);
  expect(await readFile(String(file), 'utf8')).toBe('Fee\n₹5,000');
});
