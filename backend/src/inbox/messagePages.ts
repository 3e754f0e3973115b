import { desc, sql } from 'drizzle-orm';
import { badRequest } from '../http/refusals.ts';
import { inboxMessages } from './inboxTables.ts';

export const MESSAGES_PER_PAGE = 50;

export const newestFirst = [desc(inboxMessages.sentAt), desc(inboxMessages.id)] as const;

/** Only what follows the page that ended with this token. */
export const isBehind = (pageToken: string | undefined) => {
  if (!pageToken) return undefined;
  const { time, id } = readToken(pageToken);
  return sql`(${inboxMessages.sentAt}, ${inboxMessages.id}) < (${time}::timestamptz, ${id})`;
};

/** Of rows that were read newest first, one more than a page holds. The last page has no token. */
export const toPage = <Row extends { id: string; sentAt: Date }>(rows: Row[]) => {
  const page = rows.slice(0, MESSAGES_PER_PAGE);
  const last = rows.length > MESSAGES_PER_PAGE && page.at(-1);
  return { page, ...(last && { nextPageToken: writeToken(last) }) };
};

/** Names the last line of a page, so that new messages move nothing on the next one. */
const writeToken = ({ sentAt, id }: { id: string; sentAt: Date }) =>
  Buffer.from(JSON.stringify([sentAt.toISOString(), id])).toString('base64url');

const readToken = (token: string) => {
  try {
    const [time, id] = JSON.parse(Buffer.from(token, 'base64url').toString()) as unknown[];
    if (typeof id === 'string' && typeof time === 'string' && !Number.isNaN(Date.parse(time)))
      return { time: new Date(time).toISOString(), id };
  } catch {
    // Not one of ours.
  }
  throw badRequest('The list has changed. Please load it again.');
};
