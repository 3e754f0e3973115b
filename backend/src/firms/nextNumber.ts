import { sql } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';

/**
 * The next number of this kind in the firm, without gaps or repeats. Others who want one wait until this transaction
 * ends, so ask for it last.
 */
export const nextNumber = async (tx: Tx, firmId: string, kind: 'task' | 'client' | 'invoice') => {
  const { rows } = await tx.execute<{ number: number }>(sql`
    insert into firm_numbers (firm_id, kind, last_number) values (${firmId}, ${kind}, 1)
    on conflict (firm_id, kind) do update set last_number = firm_numbers.last_number + 1
    returning last_number as number`);
  return rows[0]?.number ?? 1;
};
