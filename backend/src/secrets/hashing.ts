import { createHash, randomBytes, randomInt, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { isStrongPassword } from '@morvela/contract/auth';

const startDeriving = promisify<string, Buffer, number, object, Buffer>(scrypt);
const COST = { N: 2 ** 15, r: 8, p: 3, maxmem: 64 * 1024 * 1024 };
const KEY_BYTES = 32;

/** Each fills one of the process's four helper threads, which tokens and files need as well. */
const AT_ONCE = 2;
let running = 0;
const waiting: (() => void)[] = [];

const derive = async (password: string, salt: Buffer) => {
  if (running < AT_ONCE) running += 1;
  else await new Promise<void>(begin => waiting.push(begin));
  try {
    return await startDeriving(password, salt, KEY_BYTES, COST);
  } finally {
    // The newest comes next: whoever signs in after a hundred wrong tries does not wait for all of them.
    const begin = waiting.pop();
    if (begin) begin();
    else running -= 1;
  }
};

export const hashPassword = async (password: string) => {
  const salt = randomBytes(16);
  const key = await derive(password, salt);
  return `${salt.toString('base64url')}.${key.toString('base64url')}`;
};

/** Takes the same time when there is no password to compare with, so that nobody learns which accounts exist. */
export const isPassword = async (password: string, hash: string | null) => {
  const [salt = '', key = ''] = (hash ?? '').split('.');
  const expected = Buffer.from(key, 'base64url');
  const given = await derive(password, Buffer.from(salt, 'base64url'));
  return expected.length === given.length && timingSafeEqual(expected, given);
};

const READABLE = 'abcdefghijkmnpqrstuvwxyzABCDEFGHJKLMNPQRSTUVWXYZ23456789';

const readableGroup = () => Array.from({ length: 4 }, () => READABLE[randomInt(READABLE.length)]).join('');

/** A one-time password that can be read out over the telephone. */
export const makePassword = (): string => {
  const password = `${readableGroup()}-${readableGroup()}-${readableGroup()}`;
  return isStrongPassword(password) ? password : makePassword();
};

/** A long random text for links and sessions. The database keeps only its hash. */
export const makeToken = () => randomBytes(32).toString('base64url');
export const hashToken = (token: string) => createHash('sha256').update(token).digest();
