import { sql } from 'drizzle-orm';
import type { Tx } from './database.ts';

/** Waits while another transaction of the firm has the turn for the same key, until that one ends. */
export const takeTurn = (tx: Tx, firmId: string, key: string) =>
  tx.execute(sql`select pg_advisory_xact_lock(hashtextextended(${firmId + key}, 0))`);
