// @vitest-environment node
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startHost } from './testing/startHost.ts';

const SCREENS = 'morvela://app/index.html';
let userData = '';
beforeEach(() => {
  userData = mkdtempSync(join(tmpdir(), 'morvela-token-'));
});
afterEach(() => rmSync(userData, { recursive: true }));

const startWithStorage = async (answers: Record<string, unknown> = {}) => {
  const { desktop } = await startHost({
    answers: {
      'app.getPath': userData,
      'safeStorage.encryptStringAsync': async (text: string) => Buffer.from(btoa(text)),
      'safeStorage.decryptStringAsync': (bytes: Buffer) => ({ result: atob(bytes.toString()) }),
      ...answers,
    },
  });
  return (channel: string, ...args: unknown[]) => desktop.ask(SCREENS, channel, ...args);
};

test('the token is kept encrypted until it is cleared', async () => {
  const ask = await startWithStorage();
  expect(await ask('auth:get-token')).toBeNull();
  await ask('auth:save-token', 'first');
  await ask('auth:save-token', 'token');
  expect(readFileSync(join(userData, 'auth.bin'), 'utf8')).toBe(btoa('token'));
  expect(await ask('auth:get-token')).toBe('token');
  await expect(ask('auth:save-token', '')).rejects.toThrow('saveToken: a non-empty string token is required');
  expect(await ask('auth:get-token')).toBe('token');
  await ask('auth:clear-token');
  await ask('auth:clear-token');
  expect(await ask('auth:get-token')).toBeNull();
});

test('a sign-out during a refresh leaves no token behind', async () => {
  const ask = await startWithStorage();
  await Promise.all([ask('auth:save-token', 'refreshed'), ask('auth:clear-token')]);
  expect(existsSync(join(userData, 'auth.bin'))).toBe(false);
});

test('a token of another user reads as none', async () => {
  const ask = await startWithStorage({
    'safeStorage.decryptStringAsync': () => Promise.reject(new Error('foreign bytes')),
  });
  await ask('auth:save-token', 'token');
  expect(await ask('auth:get-token')).toBeNull();
});

test.each([
  { store: 'none at all', encrypt: () => Promise.reject(new Error('Encryption is not available')) },
  { store: 'a password that everyone knows', encrypt: () => Promise.resolve(Buffer.from('v10 token')) },
])('nothing is written where the key store is $store', async ({ encrypt }) => {
  const ask = await startWithStorage({ 'safeStorage.encryptStringAsync': encrypt });
  const refusal = 'OS encryption is unavailable; refusing to persist auth token';
  await expect(ask('auth:save-token', 'token')).rejects.toThrow(refusal);
  expect(existsSync(join(userData, 'auth.bin'))).toBe(false);
});
