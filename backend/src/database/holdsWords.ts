import { type SQL, sql } from 'drizzle-orm';

const MOST_WORDS = 10;

/** A pattern for `like` that finds the text anywhere, whatever characters it holds. */
export const anywhere = (text: string) => `%${text.replaceAll(/[\\%_]/g, String.raw`\$&`)}%`;

/**
 * Conditions for a column in lower case and normal form that a trigram index stands behind: every word is in it, in
 * any order.
 */
export const holdsWords = (column: SQL, search = '') =>
  search
    .normalize()
    .toLowerCase()
    .split(/\s+/)
    .filter(Boolean)
    .slice(0, MOST_WORDS)
    .map(word => sql`${column} like ${anywhere(word)}`);
