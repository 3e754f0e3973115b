import type { BankAccount } from '@morvela/contract/bankAccounts';
import type { Client } from '@morvela/contract/clients';
import { expect, test } from 'vitest';
import { acrossFirms } from '../database/database.ts';
import { firmAtWork } from '../testing/aTask.ts';
import { bankAccounts } from './bankAccountTable.ts';

const PATH = '/settings/bank-accounts';
const account = { label: 'Main', bankName: 'State Bank', accountNumber: '123456789012', ifsc: 'sbin0007456' };

test('one account is the default, and a client returns to it when its own is removed', async () => {
  const { client, managingPartner: partner, author } = await firmAtWork();
  const list = async () => (await partner.get<BankAccount[]>(PATH)).data;
  const pinned = async () => (await partner.get<Client>(`/clients/${client.id}`)).data.defaultBankAccountId;

  const [main, other] = await Promise.all([
    partner.post<BankAccount>(PATH, account),
    partner.post<BankAccount>(PATH, { ...account, label: 'Other' }),
  ]);
  const spare = [main.data, other.data].find(({ isDefault }) => !isDefault);
  expect(main.data).toMatchObject({ accountNumberMasked: 'XXXX9012', ifsc: 'SBIN0007456' });
  expect((await list()).map(({ isDefault }) => isDefault)).toEqual([true, false]);

  await partner.put(`/clients/${client.id}/bank-account`, { bankAccountId: spare?.id });
  expect(await pinned()).toBe(spare?.id);
  await partner.patch(`${PATH}/${spare?.id}/default`);
  expect((await list())[0]).toMatchObject({ id: spare?.id, isDefault: true });
  await partner.delete(`${PATH}/${spare?.id}`);
  expect(await pinned()).toBeUndefined();
  expect((await list()).map(({ isDefault }) => isDefault)).toEqual([true]);
  expect(await partner.put(`/clients/${client.id}/bank-account`, { bankAccountId: spare?.id })).toMatchObject(
    {
      status: 404,
    },
  );
  expect(await author.post(PATH, account)).toMatchObject({ status: 403 });
});

test('an edited account keeps its number, which stands nowhere in clear', async () => {
  const { managingPartner: partner } = await firmAtWork();
  const { data } = await partner.post<BankAccount>(PATH, { ...account, upiId: 'firm@bank' });
  const { accountNumber: _kept, ...rest } = account;
  const changed = await partner.put<BankAccount>(`${PATH}/${data.id}`, { ...rest, label: 'Fees' });
  expect(changed.data).toMatchObject({ label: 'Fees', accountNumberMasked: 'XXXX9012' });
  expect(changed.data.upiId).toBeUndefined();
  const rows = await acrossFirms(tx => tx.select().from(bankAccounts));
  expect(JSON.stringify(rows)).not.toContain(account.accountNumber);
  expect(await partner.post(PATH, rest)).toMatchObject({ status: 400 });
});
