import type { ConnectedAccount } from '@morvela/contract/integrations';
import { expect, test } from 'vitest';
import { inFirm } from '../database/database.ts';
import { aFirm } from '../testing/aFirm.ts';
import { connectedAccounts } from './inboxTables.ts';

test('people see the accounts that concern them, and only who changes settings disconnects one', async () => {
  const firm = await aFirm();
  const [partner, junior, writer] = [
    await firm.person(),
    await firm.person('PARTNER'),
    await firm.person('STAFF', { grantedPermissions: ['inbox:whatsapp:access'] }),
  ];
  await inFirm(firm, tx =>
    tx.insert(connectedAccounts).values([
      { firmId: firm.id, provider: 'gmail', label: 'office@rao.example' },
      { firmId: firm.id, provider: 'whatsapp', label: '+91 98200 11200' },
    ]),
  );
  const labels = async (person: typeof partner) =>
    (await person.get<ConnectedAccount[]>('/integrations')).data.map(({ label }) => label).toSorted();
  expect(await labels(junior)).toEqual(['+91 98200 11200', 'office@rao.example']);
  expect(await labels(writer)).toEqual(['+91 98200 11200']);

  const [account] = (await partner.get<ConnectedAccount[]>('/integrations')).data;
  const path = `/integrations/${account?.id}`;
  const answers = [await junior.delete(path), await partner.delete(path), await partner.delete(path)];
  expect(answers.map(({ status }) => status)).toEqual([403, 200, 404]);
  expect(await labels(partner)).toHaveLength(1);
});

test.each(['/integrations/gmail/oauth-url', '/integrations/whatsapp/connect-url'])(
  '%s says in words that nothing can be connected yet',
  async path => {
    const partner = await (await aFirm()).person();
    const answer = await partner.get(path);
    expect(answer).toMatchObject({ status: 400, message: expect.stringMatching(/cannot be connected yet/) });
    expect((await partner.get('/integrations')).data).toEqual([]);
  },
);
