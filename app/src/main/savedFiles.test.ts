// @vitest-environment node
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startHost } from './testing/startHost.ts';

let folder = '';
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'morvela-saved-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const startWithDialog = async (answer: object) => {
  const { desktop } = await startHost({
    answers: { 'dialog.showSaveDialog': () => Promise.resolve(answer) },
  });
  const save = () =>
    desktop.ask('morvela://app/index.html', 'fs:save-file', 'clients.csv', Buffer.from([0xff, 0, 0x0a]));
  return { desktop, save };
};

test('the bytes land unchanged in the file that the user names', async () => {
  const filePath = join(folder, 'Clients ₹.csv');
  const { desktop, save } = await startWithDialog({ canceled: false, filePath });
  expect(await save()).toBe(filePath);
  expect([...readFileSync(filePath)]).toEqual([0xff, 0, 0x0a]);
  expect(desktop.argsOf('dialog.showSaveDialog')[0]![1]).toEqual({
    defaultPath: 'clients.csv',
    filters: [
      { name: 'CSV Files', extensions: ['csv'] },
      { name: 'All Files', extensions: ['*'] },
    ],
  });
});

test('a cancelled dialog answers null, a failed write its reason', async () => {
  const cancelled = await startWithDialog({ canceled: true, filePath: '' });
  expect(await cancelled.save()).toBeNull();
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const failing = await startWithDialog({ canceled: false, filePath: join(folder, 'gone', 'a.csv') });
  await expect(failing.save()).rejects.toThrow('ENOENT');
  expect(log).toHaveBeenCalledWith('Failed to save file:', expect.any(Error));
});
