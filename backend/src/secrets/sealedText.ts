import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { openedSecret } from './installSecret.ts';

const [NONCE_BYTES, TAG_BYTES] = [12, 16];

/** Encrypts what the database may keep but must not tell, such as passwords to other services. */
export const seal = async (text: string) => {
  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv('aes-256-gcm', openedSecret(), nonce);
  const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), sealed]).toString('base64');
};

/** Null for what this installation did not seal, as after a move without its secret. */
export const unseal = async (sealed: string) => {
  const key = openedSecret();
  const bytes = Buffer.from(sealed, 'base64');
  const [nonce, content] = [bytes.subarray(0, NONCE_BYTES), bytes.subarray(NONCE_BYTES + TAG_BYTES)];
  try {
    const decipher = createDecipheriv('aes-256-gcm', key, nonce, { authTagLength: TAG_BYTES });
    decipher.setAuthTag(bytes.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES));
    return decipher.update(content, undefined, 'utf8') + decipher.final('utf8');
  } catch {
    return null;
  }
};
