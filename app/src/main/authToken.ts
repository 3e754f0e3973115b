import { readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { app, safeStorage } from 'electron';

const tokenFile = () => join(app.getPath('userData'), 'auth.bin');

// A refresh of the token may still be writing when the user signs out: the sign-out must have the last word.
let lastChange: Promise<unknown> = Promise.resolve();
const afterLastChange = <Result>(change: () => Promise<Result>) => {
  const result = lastChange.then(change, change);
  lastChange = result.catch(() => {});
  return result;
};

/**
 * Without a key store, Linux "encrypts" with a password that everyone knows, and marks the result so. Nothing else
 * tells: the runtime names the store that suits the desktop, whether or not it works.
 */
const isOpenToAll = (encrypted: Buffer) =>
  process.platform === 'linux' && encrypted.toString('latin1', 0, 3) === 'v10';

const encrypt = async (token: string) => {
  const encrypted = await safeStorage.encryptStringAsync(token).catch(() => null);
  if (encrypted && !isOpenToAll(encrypted)) return encrypted;
  throw new Error('OS encryption is unavailable; refusing to persist auth token');
};

export const saveToken = (token: string) =>
  afterLastChange(async () => writeFile(tokenFile(), await encrypt(token), { mode: 0o600 }));

export const getToken = () =>
  afterLastChange(async () => {
    try {
      return (await safeStorage.decryptStringAsync(await readFile(tokenFile()))).result;
    } catch {
      return null;
    }
  });

export const clearToken = () => afterLastChange(() => rm(tokenFile(), { force: true }));
