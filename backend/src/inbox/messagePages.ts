import { instant } from '@morvela/contract/texts';
import { desc, sql } from 'drizzle-orm';
import { z } from 'zod';
import { badRequest } from '../http/refusals.ts';
import { inboxMessages } from './inboxTables.ts';

const PAGE_LENGTH = 50;

export const newestFirst = [desc(inboxMessages.sentAt), desc(inboxMessages.id)] as const;

/** The page that a token asks for, or the first one. Up to the longest, each is twice as long as the one before. */
export const pageOf = (pageToken: string | undefined, longest = PAGE_LENGTH) => {
  const [time, id, asked = PAGE_LENGTH] = pageToken ? readToken(pageToken) : [];
  const length = Math.min(asked, longest);
  return {
    isBehindLast: time
      ? sql`(${inboxMessages.sentAt}, ${inboxMessages.id}) < (${time}::timestamptz, ${id})`
      : undefined,
    /** One more than the page holds: it tells whether there is another page. */
    limit: length + 1,
    /** The last page has no token. */
    cut: <Row extends { id: string; sentAt: Date }>(rows: Row[]) => {
      const page = rows.slice(0, length);
      const last = rows.length > length && page.at(-1);
      return { page, ...(last && { nextPageToken: writeToken(last, length * 2) }) };
    },
  };
};

/** Names the last line of a page, so that new messages move nothing on the next one. */
const writeToken = ({ sentAt, id }: { id: string; sentAt: Date }, nextLength: number) =>
  Buffer.from(JSON.stringify([sentAt.toISOString(), id, nextLength])).toString('base64url');

const token = z.tuple([instant, z.string(), z.int().min(1).optional()]);

const readToken = (text: string) => {
  try {
    return token.parse(JSON.parse(Buffer.from(text, 'base64url').toString()));
  } catch {
    throw badRequest('The list has changed. Please load it again.');
  }
};
