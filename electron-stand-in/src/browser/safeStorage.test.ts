import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { app } from './app.ts';
import { safeStorage } from './safeStorage.ts';

let folder = '';
const keyFile = () => join(folder, 'secret.key');
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'morvela-secrets-'));
  vi.spyOn(app, 'getPath').mockReturnValue(folder);
});
afterEach(() => rmSync(folder, { recursive: true }));

test('a secret can be read with the key of its installation alone', async () => {
  const encrypted = await safeStorage.encryptStringAsync('₹ token');
  expect(encrypted.toString()).not.toContain('token');
  expect((await safeStorage.decryptStringAsync(encrypted)).result).toBe('₹ token');
  const isOpenToOthers = process.platform !== 'win32' && (statSync(keyFile()).mode & 0o077) !== 0;
  expect(isOpenToOthers).toBe(false);

  const changed = Buffer.from(encrypted);
  changed[20]! ^= 1;
  await expect(safeStorage.decryptStringAsync(changed)).rejects.toThrow('authenticate');
  rmSync(keyFile());
  await expect(safeStorage.decryptStringAsync(encrypted)).rejects.toThrow('authenticate');
});
