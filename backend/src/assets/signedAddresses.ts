import { exactText } from '@morvela/contract/texts';
import { createHash, createHmac, timingSafeEqual } from 'node:crypto';
import { z } from 'zod';
import { findMemberAgain, type Member } from '../http/member.ts';
import { forbidden, Refusal } from '../http/refusals.ts';
import { ownAddress } from '../http/origins.ts';
import { keyFor } from '../secrets/installSecret.ts';

type Facts = Record<string, string>;

/** What every signed address says of itself, besides its own facts. */
export const signedQuery = z.object({
  firm: z.uuid(),
  person: z.uuid(),
  /** The session in which the person got it. */
  since: exactText(50),
  rights: exactText(100),
  until: exactText(50),
  signature: exactText(100),
});

const signatureOf = (path: string, facts: Facts) => {
  const query = new URLSearchParams(facts);
  query.sort();
  return createHmac('sha256', keyFor('addresses')).update(`${path}?${query.toString()}`).digest('base64url');
};

/** Changes with what the person may do. */
const markOf = ({ roleId, permissions }: Member) =>
  createHash('sha256')
    .update([roleId, ...permissions].join())
    .digest('base64url')
    .slice(0, 16);

/**
 * An address that works without signing in, for one to two times `lifeSeconds`, and no longer than the person's session,
 * place in the firm and rights stay as they are. It remains the same for a while, so that a list that is fetched again
 * does not load its pictures again. `ending` is for the eye alone.
 */
export const signAddress = (member: Member, path: string, facts: Facts, lifeSeconds: number, ending = '') => {
  const signed = {
    ...facts,
    firm: member.firmId,
    person: member.userId,
    since: String(member.signedInAt.getTime()),
    rights: markOf(member),
    until: String((Math.floor(Date.now() / 1000 / lifeSeconds) + 2) * lifeSeconds),
  };
  const query = new URLSearchParams({ ...signed, signature: signatureOf(path, signed) });
  return `${ownAddress()}/api${path}${ending}?${query.toString()}`;
};

/** Answers for whom it was signed, as they are by now. */
export const checkAddress = async (path: string, query: z.output<typeof signedQuery>) => {
  const { signature, ...facts } = query;
  const [expected, given] = [Buffer.from(signatureOf(path, facts)), Buffer.from(signature)];
  const isGenuine = expected.length === given.length && timingSafeEqual(expected, given);
  if (!isGenuine || Number(query.until) * 1000 < Date.now()) throw expired();
  const session = {
    firmId: query.firm,
    userId: query.person,
    signedInAt: new Date(Number(query.since)),
  };
  const member = await findMemberAgain(session).catch((error: unknown) => {
    // Why, the person's screens hear in their next request; whoever only holds the address need not know.
    throw error instanceof Refusal && error.statusCode < 500 ? expired() : error;
  });
  if (markOf(member) !== query.rights) throw expired();
  return member;
};

const expired = () => forbidden('This address has expired. Please open the file again.');
