import { randomBytes } from 'node:crypto';
import { findMemberAgain, type Member } from '../http/member.ts';
import { sharedState } from '../shared/sharedState.ts';

const TICKET_MS = 30_000;

type Holder = Pick<Member, 'userId' | 'firmId'> & { signedInAt: string };

/** Opens one socket for this person in this firm, soon: an address ends up in more places than a header. */
export const issueTicket = async ({ userId, firmId, signedInAt }: Member) => {
  const ticket = randomBytes(32).toString('base64url');
  const holder: Holder = { userId, firmId, signedInAt: signedInAt.toISOString() };
  await sharedState.keep(`ticket:${ticket}`, JSON.stringify(holder), TICKET_MS);
  return ticket;
};

/** Who the ticket was made for. It counts once. */
export const redeemTicket = async (ticket: string) => {
  const kept = await sharedState.take(`ticket:${ticket}`);
  if (!kept) return null;
  const { signedInAt, ...holder } = JSON.parse(kept) as Holder;
  return findMemberAgain({ ...holder, signedInAt: new Date(signedInAt) });
};
