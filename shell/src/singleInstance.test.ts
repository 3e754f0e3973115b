import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { findRunning, listenForStarts } from './singleInstance.ts';

let folder = '';
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'morvela-instance-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

test('a second start finds the first and wakes it, even after one that was killed', async () => {
  writeFileSync(join(folder, 'instance.sock'), 'left behind');
  expect(await findRunning(folder)).toBeNull();

  const { promise: woken, resolve: wake } = Promise.withResolvers<void>();
  listenForStarts(folder, wake);
  const running = await expect
    .poll(() => findRunning(folder))
    .not.toBeNull()
    .then(() => findRunning(folder));
  running!.wake();
  await woken;
});
