// @vitest-environment node
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { recordDesktop, startHost } from './testing/startHost.ts';

const userData = mkdtempSync(join(tmpdir(), 'morvela-relaunch-'));
afterAll(() => rmSync(userData, { recursive: true }));

const SECOND_MS = 1000;

test.each([
  { marker: { version: '1.0.24', age: 600 }, isHidden: true },
  { marker: { version: '1.0.24', age: 601 }, isHidden: false },
  { marker: { version: '1.0.24', age: -1 }, isHidden: false },
  { marker: { version: '1.0.25', age: 1 }, isHidden: false },
  { marker: 'null', isHidden: false },
  { marker: '{"writtenAt":"now","version":"1.0.24"}', isHidden: false },
  { marker: '{"writtenAt":', isHidden: false },
])('a start that finds $marker is hidden: $isHidden', async ({ marker, isHidden }) => {
  vi.useFakeTimers({ toFake: ['Date'], now: 1_800_000_000_000 });
  const file = join(userData, 'silent-update-relaunch.json');
  const text =
    typeof marker === 'string'
      ? marker
      : JSON.stringify({ writtenAt: Date.now() - marker.age * SECOND_MS, version: marker.version });
  writeFileSync(file, text);
  await recordDesktop({ answers: { 'app.getPath': userData } });
  const { consumeSilentRelaunchMarker } = await import('./relaunch.ts');
  expect(consumeSilentRelaunchMarker()).toBe(isHidden);
  expect(existsSync(file)).toBe(false);
  vi.useRealTimers();
});

test('the version that an update starts waits until the one before has ended', async () => {
  // On a busy machine a process takes its time to begin and to end.
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(new AbortController().signal);
  const previous = spawn(process.execPath, ['-e', 'setTimeout(() => {}, 300)']);
  vi.stubEnv('MORVELA_PREVIOUS_PROCESS', String(previous.pid));
  const { desktop } = await startHost({
    answers: { 'app.getPath': userData, 'app.requestSingleInstanceLock': () => previous.exitCode === 0 },
  });
  expect(desktop.windows).toHaveLength(1);
});
