import { type SQL, sql } from 'drizzle-orm';

/**
 * The firm's next number of this kind, without gaps or repeats, to write into the insert that needs it:
 * `values({ number: nextNumber(firmId, 'task'), … })`. Others who want one wait from there until the transaction ends,
 * so do the rest before.
 */
export const nextNumber = (firmId: string, kind: 'task' | 'client' | 'invoice'): SQL<number> =>
  sql`next_number(${firmId}, ${kind})`;
