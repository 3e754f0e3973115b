import { and, eq, inArray } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';
import { members } from '../users/userTables.ts';

/**
 * Until this transaction ends, nothing else changes what these people have unread: so the last frame that they get
 * holds the last count.
 */
export const lockUnread = async (tx: Tx, firmId: string, userIds: readonly string[]) => {
  await tx
    .select({ userId: members.userId })
    .from(members)
    .where(and(eq(members.firmId, firmId), inArray(members.userId, [...userIds])))
    // All wait in the same order, so no two wait for each other.
    .orderBy(members.userId)
    .for('no key update');
};
