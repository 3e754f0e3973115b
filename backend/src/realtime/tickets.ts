import { randomBytes } from 'node:crypto';
import type { Member } from '../http/member.ts';

const TICKET_MS = 30_000;

/** In the order of their expiry. */
const tickets = new Map<string, { member: Member; expiresAt: number }>();

/** Opens one socket for this person in this firm, soon: an address ends up in more places than a header. */
export const issueTicket = (member: Member) => {
  for (const [old, { expiresAt }] of tickets) {
    if (expiresAt > Date.now()) break;
    tickets.delete(old);
  }
  const ticket = randomBytes(32).toString('base64url');
  tickets.set(ticket, { member, expiresAt: Date.now() + TICKET_MS });
  return ticket;
};

/** Who the ticket was made for. It counts once. */
export const redeemTicket = (ticket: string) => {
  const found = tickets.get(ticket);
  tickets.delete(ticket);
  return found && found.expiresAt > Date.now() ? found.member : null;
};
