import { rightsOf } from '@morvela/contract/permissions';
import { sql } from 'drizzle-orm';
import { acrossFirms } from '../database/database.ts';
import { STANDARD_ROLES } from './roles.ts';

/**
 * A firm that has decided about a role keeps a list of its own, which would never hold a right that came later. So each
 * new right joins these lists, once: what a firm takes away again stays away.
 */
export const giveOutNewRights = () =>
  acrossFirms(async tx => {
    const known = JSON.stringify(rightsOf('managingPartners'));
    const { rows } = await tx.execute<{ key: string }>(
      sql`insert into known_rights select jsonb_array_elements_text(${known}::jsonb) on conflict do nothing returning key`,
    );
    const isNew = new Set(rows.map(({ key }) => key));
    if (isNew.size === 0) return;
    for (const { code, holders } of STANDARD_ROLES) {
      const added = JSON.stringify(rightsOf(holders).filter(key => isNew.has(key)));
      await tx.execute(
        sql`update roles
          set own_permissions = own_permissions || array(select jsonb_array_elements_text(${added}::jsonb))
          where code = ${code} and own_permissions is not null`,
      );
    }
  });
