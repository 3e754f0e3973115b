import { randomUUID } from 'node:crypto';
import { sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { acrossFirms, inFirm } from '../database/database.ts';
import { aFirm, type TestPerson } from '../testing/aFirm.ts';
import { members } from '../users/userTables.ts';

test('a rule inside a firm finds and changes the rows of that firm alone', async () => {
  const [ours, theirs] = [await aFirm(), await aFirm()];
  const partner = await ours.person('MANAGING_PARTNER');
  const other = await theirs.person('MANAGING_PARTNER');
  const found = await inFirm(partner, tx => tx.select().from(members));
  expect(found.map(member => member.userId)).toEqual([partner.id]);

  const renamed = await inFirm(partner, tx => tx.update(members).set({ name: 'Changed' }).returning());
  expect(renamed).toHaveLength(1);
  const moved = inFirm(partner, tx => tx.update(members).set({ firmId: other.firmId }));
  await expect(moved).rejects.toMatchObject({
    cause: { message: expect.stringContaining('row-level security') },
  });
});

const seeColleagues = (person: TestPerson, hasFailure: boolean) =>
  inFirm(person, async tx => {
    const ids = (await tx.select().from(members)).map(member => member.userId).join();
    if (hasFailure) throw new Error(ids);
    return ids;
  }).catch((error: Error) => error.message);

test('firms that ask at the same time never see each other', async () => {
  const firms = await Promise.all(Array.from({ length: 12 }, () => aFirm()));
  const people = await Promise.all(firms.map(firm => firm.person('STAFF')));
  const asked = Array.from({ length: 20 }, () => people).flat();
  const seen = await Promise.all(
    asked.map(async (person, index) =>
      index % 3 === 0 ? (await person.get('/probe')).data.userId : seeColleagues(person, index % 3 === 1),
    ),
  );
  expect(seen).toEqual(asked.map(person => person.id));
});

test('every table with a firm’s rows is behind row-level security, and shows nothing while no firm is set', async () => {
  const firm = await aFirm();
  await firm.person('MANAGING_PARTNER');
  const { rows: tables } = await acrossFirms(tx =>
    tx.execute<{ name: string; isForced: boolean; isShared: boolean }>(sql`
      select c.oid::regclass::text as name, c.relrowsecurity and c.relforcerowsecurity as "isForced",
        exists (select from pg_policy p where p.polrelid = c.oid and p.polname like 'shared%') as "isShared"
      from pg_class c
      where c.relkind = 'r' and c.relnamespace = 'public'::regnamespace
        and (c.relname = 'firms' or exists (
          select from pg_attribute a where a.attrelid = c.oid and a.attname = 'firm_id' and not a.attisdropped))`),
  );
  expect(tables.map(table => table.name)).toContain('members');
  expect(tables.filter(table => !table.isForced)).toEqual([]);
  // The nil UUID names no firm; what a rule sees there is what it would see having forgotten to name one.
  const nowhere = { firmId: '00000000-0000-0000-0000-000000000000' };
  const showing = await inFirm(nowhere, async tx => {
    const found = [];
    for (const { name } of tables.filter(table => !table.isShared))
      if ((await tx.execute(sql`select from ${sql.raw(name)} limit 1`)).rowCount) found.push(name);
    return found;
  });
  expect(showing).toEqual([]);
});

test('rights are read afresh for every request, and any one of a route’s keys will do', async () => {
  const firm = await aFirm();
  const staff = await firm.person('STAFF');
  expect((await staff.get('/probe/tasks')).status).toBe(200);
  await inFirm(firm, tx => tx.update(members).set({ revokedPermissions: ['tasks:view.assigned'] }));
  expect(await staff.get('/probe/tasks')).toMatchObject({ status: 403, code: 'MISSING_PERMISSION' });
  await inFirm(firm, tx => tx.update(members).set({ grantedPermissions: ['tasks:view.all'] }));
  expect((await staff.get('/probe/tasks')).status).toBe(200);
});

test.each([
  ['inbox:view', 'POST', '/chat/messages'],
  ['inbox:view', 'GET', '/chat/recipients'],
  ['clients:view', 'PUT', `/clients/${randomUUID()}/credentials`],
  ['dashboard:view', 'GET', '/firms/dashboard/penalty-breakdown'],
  ['settings:view', 'PUT', '/settings'],
  ['hrms:view', 'GET', '/hrms/visitors'],
  ['hrms:view', 'GET', '/hrms/reports/export'],
  ['inbox:view', 'GET', `/huddles/${randomUUID()}/summary`],
] as const)('whoever may not open the screen for it (%s) is refused %s %s', async (key, method, path) => {
  const firm = await aFirm();
  const ask = async ({ get, put, post }: TestPerson) => ({ GET: get, PUT: put, POST: post })[method](path);
  expect((await ask(await firm.person())).status).not.toBe(403);
  const closed = { status: 403, code: 'MISSING_PERMISSION' };
  expect(await ask(await firm.person('ADMIN', { revokedPermissions: [key] }))).toMatchObject(closed);
});
