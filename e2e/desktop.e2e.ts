import { readFile } from 'node:fs/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { forget, newHome, startApplication, type Application } from './testing/startApplication.ts';

let home: string;
let application: Application;

beforeAll(async () => {
  home = await newHome();
  application = await startApplication(home);
});

afterAll(async () => {
  await application?.stop();
  await forget(home);
});

test('a document opens in a window of its own, which knows nothing of the application', async () => {
  const { window, screens } = application;
  const opened = window.context().waitForEvent('page');
  await window.evaluate(`api.assets.openViewer('${screens}/api/health')`);
  const viewer = await opened;
  await viewer.waitForURL(`${screens}/api/health`);
  expect(await viewer.evaluate('[typeof api, opener]')).toEqual(['undefined', null]);
  await viewer.close();
  await window.getByRole('heading', { name: 'Sign in to Morvela' }).waitFor();
});

test('what the screens save lands in the file that they are told', async () => {
  const { window } = application;
  const file = await window.evaluate(`api.fs.saveFile('fees.csv', new TextEncoder().encode('Fee\\n₹5,000'))`);
  expect(await readFile(String(file), 'utf8')).toBe('Fee\n₹5,000');
});
