import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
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

test.skipIf(process.platform === 'win32')('one that has just ended is not taken for running', async () => {
  const module = new URL('./singleInstance.ts', import.meta.url).href;
  const program = `import { listenForStarts } from '${module}';
    listenForStarts('${folder}', () => {});
    setTimeout(() => {}, 60_000);`;
  const first = spawn('sh', [
    '-c',
    '"$0" --input-type=module -e "$1" & echo $!; wait',
    process.execPath,
    program,
  ]);
  const [processId] = await once(first.stdout, 'data');
  await expect.poll(() => findRunning(folder)).not.toBeNull();
  const running = await findRunning(folder);
  expect(running!.hasEnded()).toBe(false);
  // All in one turn of this process, as when it loads the application meanwhile.
  spawnSync('sh', ['-c', 'kill -9 "$0"; while kill -0 "$0"; do sleep 0.01; done', String(processId).trim()]);
  expect(running!.hasEnded()).toBe(true);
});
