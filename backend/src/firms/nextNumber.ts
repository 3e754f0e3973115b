import { type SQL, sql } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';

type Kind = 'task' | 'client' | 'invoice';

/**
 * The firm's next number of this kind, without gaps or repeats, to write into the insert that needs it:
 * `values({ number: nextNumber(firmId, 'task'), … })`. Others who want one wait from there until the transaction ends,
 * so do the rest before.
 */
export const nextNumber = (firmId: string, kind: Kind): SQL<number> => sql`next_number(${firmId}, ${kind})`;

/** Takes several numbers and answers the last of them. None at all only waits for one's turn. */
export const nextNumbers = async (tx: Tx, firmId: string, kind: Kind, count: number) => {
  const { rows } = await tx.execute<{ last: number }>(sql`
    insert into firm_numbers (firm_id, kind, last_number) values (${firmId}, ${kind}, ${count})
    on conflict (firm_id, kind) do update set last_number = firm_numbers.last_number + ${count}
    returning last_number as last`);
  return rows[0]?.last ?? count;
};
