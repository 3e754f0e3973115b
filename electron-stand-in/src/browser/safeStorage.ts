import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from './app.ts';

const IV_BYTES = 12;
const TAG_BYTES = 16;

/** Made at the first use, and readable only by the user who runs the application. */
const readKey = () => {
  const file = join(app.getPath('userData'), 'secret.key');
  try {
    writeFileSync(file, randomBytes(32), { mode: 0o600, flag: 'wx' });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
  }
  return readFileSync(file);
};

export const safeStorage = {
  encryptStringAsync: async (text: string) => {
    const iv = randomBytes(IV_BYTES);
    const cipher = createCipheriv('aes-256-gcm', readKey(), iv);
    return Buffer.concat([iv, cipher.update(text, 'utf8'), cipher.final(), cipher.getAuthTag()]);
  },
  decryptStringAsync: async (encrypted: Buffer) => {
    const cipher = createDecipheriv('aes-256-gcm', readKey(), encrypted.subarray(0, IV_BYTES), {
      authTagLength: TAG_BYTES,
    });
    cipher.setAuthTag(encrypted.subarray(-TAG_BYTES));
    const text = cipher.update(encrypted.subarray(IV_BYTES, -TAG_BYTES), undefined, 'utf8');
    return { result: text + cipher.final('utf8'), shouldReEncrypt: false };
  },
};
