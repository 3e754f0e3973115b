import { expect, test } from 'vitest';
import { inFirm } from '../database/database.ts';
import { members } from '../users/userTables.ts';
import { aFirm } from '../testing/aFirm.ts';

test('a rule inside a firm sees the people of that firm alone', async () => {
  const [ours, theirs] = [await aFirm(), await aFirm()];
  const partner = await ours.person('MANAGING_PARTNER');
  await theirs.person('MANAGING_PARTNER');
  const found = await inFirm(partner, tx => tx.select().from(members));
  expect(found.map(member => member.userId)).toEqual([partner.id]);
});
