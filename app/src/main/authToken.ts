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

/** Without a key store of the system, Linux "encrypts" with a password that everyone knows. */
const canEncrypt = async () =>
  (process.platform !== 'linux' || safeStorage.getSelectedStorageBackend() !== 'basic_text') &&
  (await safeStorage.isAsyncEncryptionAvailable());

export const saveToken = (token: string) =>
  afterLastChange(async () => {
    if (!(await canEncrypt())) {
      throw new Error('OS encryption is unavailable; refusing to persist auth token');
    }
    await writeFile(tokenFile(), await safeStorage.encryptStringAsync(token), { mode: 0o600 });
  });

export const getToken = () =>
  afterLastChange(async () => {
    try {
      return (await safeStorage.decryptStringAsync(await readFile(tokenFile()))).result;
    } catch {
      return null;
    }
  });

export const clearToken = () => afterLastChange(() => rm(tokenFile(), { force: true }));
