import { sql } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';

/**
 * The next number of this kind in the firm, or the first of several, without gaps or repeats. Others who want one wait
 * until this transaction ends, so ask for it last.
 */
export const nextNumber = async (
  tx: Tx,
  firmId: string,
  kind: 'task' | 'client' | 'invoice',
  howMany = 1,
) => {
  const { rows } = await tx.execute<{ last: number }>(sql`
    insert into firm_numbers (firm_id, kind, last_number) values (${firmId}, ${kind}, ${howMany})
    on conflict (firm_id, kind) do update set last_number = firm_numbers.last_number + ${howMany}
    returning last_number as last`);
  return (rows[0]?.last ?? howMany) - howMany + 1;
};
