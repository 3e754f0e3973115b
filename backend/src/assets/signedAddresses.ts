import { createHmac, timingSafeEqual } from 'node:crypto';
import { forbidden } from '../http/refusals.ts';
import { ownAddress } from '../http/origins.ts';
import { keyFor } from '../identity/installSecret.ts';

type Facts = Record<string, string>;

const signatureOf = (path: string, facts: Facts) => {
  const query = new URLSearchParams(facts);
  query.sort();
  return createHmac('sha256', keyFor('addresses')).update(`${path}?${query.toString()}`).digest('base64url');
};

/**
 * An address that works without signing in, for one to two times `lifeSeconds`. It stays the same for a while, so that
 * a list that is fetched again does not load its pictures again. `ending` is for the eye alone.
 */
export const signAddress = (path: string, facts: Facts, lifeSeconds: number, ending = '') => {
  const until = (Math.floor(Date.now() / 1000 / lifeSeconds) + 2) * lifeSeconds;
  const signed = { ...facts, until: String(until) };
  const query = new URLSearchParams({ ...signed, signature: signatureOf(path, signed) });
  return `${ownAddress()}/api${path}${ending}?${query.toString()}`;
};

export const checkAddress = (path: string, { signature = '', ...facts }: Facts) => {
  const [expected, given] = [Buffer.from(signatureOf(path, facts)), Buffer.from(signature)];
  const isGenuine = expected.length === given.length && timingSafeEqual(expected, given);
  if (!isGenuine || Number(facts.until) * 1000 < Date.now())
    throw forbidden('This address has expired. Please open the file again.');
};
