import type { CreateTaskBody, TaskDto } from '@morvela/contract/tasks';
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { acrossFirms } from '../database/database.ts';
import { firms } from '../firms/firmTable.ts';
import { globalRateCards, rateCards } from '../rates/rateTables.ts';
import { aClient, firmAtWork } from '../testing/aTask.ts';

let services = 1_000_000;

/** A firm with a GSTIN in a city of class B, a service of the scale, and somebody who creates tasks for either of two clients. */
const firmWithService = async () => {
  const { firm, client, colleague } = await firmAtWork();
  const other = await aClient(firm, { name: 'Apte Foods' });
  const position = services++;
  const scale = { position, name: `Audit ${position}`, section: 'Audit', amountA: 9000, amountB: 7000 };
  const [entry] = await acrossFirms(async tx => {
    await tx.update(firms).set({ cityClass: 'B', gstin: '27AAAFS1234K1Z5' }).where(eq(firms.id, firm.id));
    return tx.insert(globalRateCards).values(scale).returning();
  });
  const globalRateCardId = entry?.id ?? '';
  const setPrice = async (amount: number, clientId?: string, entryId: string | null = globalRateCardId) => {
    const card = { firmId: firm.id, clientId, globalRateCardId: entryId, name: scale.name, amount };
    const [created] = await acrossFirms(tx => tx.insert(rateCards).values(card).returning());
    return created?.id ?? '';
  };
  const create = (more: Partial<CreateTaskBody>) =>
    colleague.post<TaskDto>('/tasks', {
      title: `Audit ${Math.random()}`,
      priority: 'LOW',
      clientId: client.id,
      ...more,
    });
  const change = (task: TaskDto, body: object) => colleague.put<TaskDto>(`/tasks/${task.id}`, body);
  return { client, other, globalRateCardId, setPrice, create, change };
};

test('a service costs what was agreed with the client, else what the firm asks, else what the scale says', async () => {
  const { client, other, globalRateCardId, setPrice, create, change } = await firmWithService();
  const { data: first } = await create({ globalRateCardId });
  expect(first).toMatchObject({
    globalRateCardId,
    rateSource: 'GLOBAL',
    rateCityClass: 'B',
    rateAmount: 7000,
  });
  const firmCard = await setPrice(6000);
  expect((await create({ globalRateCardId })).data).toMatchObject({
    rateCardId: firmCard,
    globalRateCardId,
    rateSource: 'FIRM',
    rateAmount: 6000,
    gstRate: 18,
  });
  const clientCard = await setPrice(5000, client.id);
  const { data: task } = await create({ rateCardId: firmCard });
  expect(task).toMatchObject({ rateCardId: clientCard, rateSource: 'CLIENT', rateAmount: 5000 });

  // Another client keeps the service, at a price of its own.
  expect((await create({ clientId: other.id, rateCardId: clientCard })).data.rateAmount).toBe(6000);
  expect((await change(task, { clientId: other.id })).data).toMatchObject({
    rateCardId: firmCard,
    rateAmount: 6000,
  });
  const invented = await setPrice(4000, client.id, null);
  expect((await create({ rateCardId: invented })).data.rateAmount).toBe(4000);
  expect(await create({ clientId: other.id, rateCardId: invented })).toMatchObject({
    status: 400,
    message: expect.stringContaining('agreed with another client'),
  });
  // Later prices leave a task alone.
  expect((await change(first, { title: 'Audit of the year' })).data.rateAmount).toBe(7000);
});

test('a price for one task keeps the service’s own on record, until another service is chosen', async () => {
  const { globalRateCardId, setPrice, create, change } = await firmWithService();
  const bargain = { priceOverrideAmount: 4999.999, priceOverrideReason: 'Old friend' };
  const { data: task } = await create({ globalRateCardId, ...bargain });
  const overridden = { rateAmount: 5000, rateOriginalAmount: 7000, rateOverrideReason: 'Old friend' };
  expect(task).toMatchObject(overridden);
  const plain = { rateAmount: 7000, rateOriginalAmount: null, rateOverrideReason: null };
  expect((await change(task, { priceOverrideAmount: null })).data).toMatchObject(plain);
  expect((await change(task, bargain)).data).toMatchObject(overridden);
  expect((await change(task, { priceOverrideAmount: 0 })).data).toMatchObject({
    rateAmount: 0,
    rateOriginalAmount: 7000,
  });
  const rateCardId = await setPrice(6000);
  expect((await change(task, { rateCardId, globalRateCardId: null })).data).toMatchObject({
    rateAmount: 6000,
    rateOriginalAmount: null,
  });
  expect((await change(task, { isChargeable: false })).data).toMatchObject({
    isChargeable: false,
    rateCardId: null,
    globalRateCardId: null,
    rateAmount: null,
  });
  expect((await create({ priceOverrideAmount: 1 })).message).toContain('Choose a service');
});

test('what a task costs is shown to those who work on prices, bills or tasks', async () => {
  const { firm, aTask } = await firmAtWork();
  const task = await aTask({ isChargeable: true, rateAmount: 7000 });
  const feeFor = async (...grantedPermissions: string[]) => {
    const revokedPermissions = ['tasks:create', 'tasks:update'];
    const reader = await firm.person('STAFF', { grantedPermissions, revokedPermissions });
    return (await reader.get<TaskDto>(`/tasks/${task.id}`)).data.rateAmount;
  };
  expect(await feeFor('tasks:view.all', 'tasks:billing:view')).toBe(7000);
  expect(await feeFor('tasks:view.all')).toBeNull();
});
