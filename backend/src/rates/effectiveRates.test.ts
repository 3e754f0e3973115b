import type { CityClassInfo, EffectiveRate } from '@morvela/contract/rates';
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { acrossFirms } from '../database/database.ts';
import { firms } from '../firms/firmTable.ts';
import { aFirm } from '../testing/aFirm.ts';
import { firmAtWork } from '../testing/aTask.ts';
import { globalRateCards, rateCards } from './rateTables.ts';

test('the price in force is the client’s own, else the firm’s, else that of the scale for the firm’s city', async () => {
  const { firm, client, assignee, outsider, aTask } = await firmAtWork();
  await aTask();
  const [deed, advice] = await acrossFirms(async tx => {
    await tx.update(firms).set({ cityClass: 'C' }).where(eq(firms.id, firm.id));
    const named = (name: string) => tx.select().from(globalRateCards).where(eq(globalRateCards.name, name));
    return [(await named('Partnership deed'))[0]?.id, (await named('Advice on GST'))[0]?.id];
  });
  const setPrice = (amount: number, more: Partial<typeof rateCards.$inferInsert> = {}) =>
    acrossFirms(tx =>
      tx.insert(rateCards).values({ firmId: firm.id, name: 'Deed', globalRateCardId: deed, amount, ...more }),
    );
  const rates = async (query = '') =>
    (await assignee.get<EffectiveRate[]>(`/rate-cards/effective${query}`)).data;
  const priceOf = async (query = '') => {
    const found = (await rates(query)).find(({ globalRateCardId }) => globalRateCardId === deed);
    return [found?.source, found?.effectiveAmount];
  };
  const forClient = `?clientId=${client.id}`;

  expect(await priceOf(forClient)).toEqual(['GLOBAL', 8000]);
  expect((await rates()).find(rate => rate.globalRateCardId === advice)).toMatchObject({
    source: 'UNSET',
    effectiveAmount: null,
    isTimeBased: true,
  });
  await setPrice(7000);
  expect(await priceOf(forClient)).toEqual(['FIRM', 7000]);
  await setPrice(6500, { clientId: client.id });
  expect(await priceOf(forClient)).toEqual(['CLIENT', 6500]);
  expect(await priceOf()).toEqual(['FIRM', 7000]);

  await setPrice(900, { globalRateCardId: null, name: 'Bookkeeping' });
  expect((await rates()).at(-1)).toMatchObject({ name: 'Bookkeeping', source: 'FIRM', effectiveAmount: 900 });
  expect(await outsider.get(`/rate-cards/effective${forClient}`)).toMatchObject({ status: 404 });
});

test('the class of the firm’s city follows from its address', async () => {
  const partner = await (await aFirm()).person();
  const cityClass = async () => (await partner.get<CityClassInfo>('/rate-cards/city-class')).data;
  expect(await cityClass()).toEqual({ cityClass: 'A' });
  await partner.put('/firms/profile/update', { city: 'Nashik' });
  expect(await cityClass()).toEqual({ cityClass: 'B', suggestedCityClass: 'B', city: 'Nashik' });
});

test('a price is set and given up again by who may, for the firm or for one client', async () => {
  const { firm, client, managingPartner: partner, assignee } = await firmAtWork();
  const [entry] = (await partner.get<EffectiveRate[]>('/rate-cards/effective')).data ?? [];
  const path = `/rate-cards/effective/${entry?.globalRateCardId}`;
  const shown = async () => {
    const { data } = await partner.get<EffectiveRate[]>(`/rate-cards/effective?clientId=${client.id}`);
    return [data?.[0]?.source, data?.[0]?.effectiveAmount];
  };
  const price = (amount: number, clientId?: string) => partner.put(path, { amount, clientId });

  await price(4000);
  await price(4200);
  expect(await shown()).toEqual(['FIRM', 4200]);
  await price(3000, client.id);
  await price(3100, client.id);
  expect(await shown()).toEqual(['CLIENT', 3100]);
  await partner.delete(`${path}?clientId=${client.id}`);
  expect(await shown()).toEqual(['FIRM', 4200]);
  await partner.delete(path);
  expect(await shown()).toEqual([entry?.source, entry?.effectiveAmount]);
  expect(await price(10_000_000)).toMatchObject({ status: 400 });
  expect(await assignee.put(path, { amount: 1 })).toMatchObject({ status: 403 });
  // Partners open the settings and price their clients' work, but don't decide what everybody pays.
  const reader = await firm.person('PARTNER');
  expect(await reader.put(path, { amount: 1 })).toMatchObject({ status: 403 });
  expect(await reader.put(path, { amount: 1, clientId: client.id })).toMatchObject({ status: 200 });
  const shutOut = await firm.person('MANAGING_PARTNER', {
    revokedPermissions: ['settings:view', 'clients:view'],
  });
  expect(await shutOut.put(path, { amount: 1 })).toMatchObject({ status: 403 });
  expect(await shutOut.put(path, { amount: 1, clientId: client.id })).toMatchObject({ status: 403 });
});
