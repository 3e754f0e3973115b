// @vitest-environment node
import { execFile, execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startHost } from './testing/startHost.ts';

vi.mock(import('node:child_process'));

let userData = '';
beforeEach(() => {
  userData = mkdtempSync(join(tmpdir(), 'morvela-setup-'));
  vi.clearAllMocks();
});
afterEach(() => rmSync(userData, { recursive: true }));

const start = (isPackaged: boolean) =>
  startHost({
    platform: 'win32',
    answers: {
      'app.isPackaged': isPackaged,
      'app.getPath': (name: string) => (name === 'exe' ? '/programs/Morvela/Morvela.exe' : userData),
    },
  });

test('an installed version opens its folder to sandboxed processes once, and names its notifications', async () => {
  await start(true);
  await start(true);
  expect(execFileSync).toHaveBeenCalledExactlyOnceWith(
    'C:\\Windows\\System32\\icacls.exe',
    ['/programs/Morvela', '/grant', '*S-1-15-2-2:(OI)(CI)(RX)', '/C', '/Q'],
    { timeout: 15_000, windowsHide: true },
  );
  expect(readdirSync(userData)).toEqual(['sandbox-acl-1.0.24.done']);
  const names = vi.mocked(execFile).mock.calls.map(([, args]) => args?.[3]);
  expect(names).toEqual(['DisplayName', 'IconUri', 'DisplayName', 'IconUri']);
});

test('a failure is tried again at the next start and holds nothing up', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.mocked(execFileSync).mockImplementationOnce(() => {
    throw new Error('denied');
  });
  const { desktop } = await start(true);
  expect(desktop.windows).toHaveLength(1);
  expect(log).toHaveBeenCalledWith('[sandbox-acl] could not grant install folder access:', expect.any(Error));
  expect(readdirSync(userData)).toEqual([]);
});

test('a run that is not installed changes nothing on the system', async () => {
  await start(false);
  expect(execFileSync).not.toHaveBeenCalled();
  expect(execFile).not.toHaveBeenCalled();
});
