import type { Tx } from '../database/database.ts';
import { STANDARD_ROLES } from '../users/roles.ts';
import { roles } from '../users/userTables.ts';
import { firms } from './firmTable.ts';

/** A new firm with the roles that every firm starts with. */
export const createFirm = async (tx: Tx, firm: Pick<typeof firms.$inferInsert, 'name' | 'status'>) => {
  const [created] = await tx.insert(firms).values(firm).returning();
  if (!created) throw new Error('The firm was not created');
  await tx
    .insert(roles)
    .values(STANDARD_ROLES.map(({ code, name, rank }) => ({ firmId: created.id, code, name, rank })));
  return created;
};
