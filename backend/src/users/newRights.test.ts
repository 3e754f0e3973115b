import { and, eq, sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { acrossFirms } from '../database/database.ts';
import { aFirm } from '../testing/aFirm.ts';
import { giveOutNewRights } from './newRights.ts';
import { roles } from './userTables.ts';

const NEW = 'hrms:reports:export';

test('a new right reaches the roles that a firm has decided about, once', async () => {
  const { firmId } = await aFirm();
  const choose = (code: string, ownPermissions: string[]) =>
    acrossFirms(tx =>
      tx
        .update(roles)
        .set({ ownPermissions })
        .where(and(eq(roles.firmId, firmId), eq(roles.code, code))),
    );
  const chosen = () =>
    acrossFirms(async tx => {
      const found = await tx.select().from(roles).where(eq(roles.firmId, firmId));
      return Object.fromEntries(found.map(role => [role.code, role.ownPermissions]));
    });
  await choose('SR_PARTNER', ['clients:view']);
  await choose('STAFF', ['hrms:view']);
  await acrossFirms(tx => tx.execute(sql`delete from known_rights where key = ${NEW}`));

  await giveOutNewRights();
  expect(await chosen()).toMatchObject({
    SR_PARTNER: ['clients:view', NEW],
    STAFF: ['hrms:view'],
    PARTNER: null,
  });

  await choose('SR_PARTNER', ['clients:view']);
  await giveOutNewRights();
  expect(await chosen()).toMatchObject({ SR_PARTNER: ['clients:view'] });
});
