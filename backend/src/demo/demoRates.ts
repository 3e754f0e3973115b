import { and, eq } from 'drizzle-orm';
import { clients } from '../clients/clientTable.ts';
import type { Tx } from '../database/database.ts';
import { globalRateCards, rateCards } from '../rates/rateTables.ts';
import type { Demo, DemoFirm } from './demoData.ts';

/** What a firm charges for its commonest services, most of them under the name that the recommended scale has for them. */
const PRICES = [
  { name: 'GST return', category: 'GST', amount: 2500 },
  { name: 'TDS or TCS return with more than 5 entries', category: 'TDS', amount: 3000 },
  { name: 'Return with salary and other sources', category: 'INCOME_TAX', amount: 5000 },
  { name: 'Tax audit', category: 'INCOME_TAX', amount: 45_000 },
  { name: 'Annual filing with the Registrar', category: 'MCA', amount: 12_000 },
  { name: 'Certificate', section: 'Certification', category: 'OTHER', amount: 4000 },
  { name: 'Reply to a GST notice', category: 'NOTICE', amount: 15_000 },
];

export const addDemoRates = async (tx: Tx, { sharma, banerjee }: Demo) => {
  const scale = await tx.select().from(globalRateCards);
  for (const { firmId } of [sharma, banerjee]) {
    const prices = PRICES.map(({ name, section, category, amount }) => {
      const entry = scale.find(service => service.name === name);
      const globalRateCardId = entry?.id;
      return { firmId, globalRateCardId, name, section: entry?.section ?? section, category, amount };
    });
    await tx.insert(rateCards).values(prices);
  }
  await agree(tx, sharma, { client: 'Kaveri Spices Private Limited', service: 'GST return', amount: 4000 });
  await agree(tx, sharma, {
    client: 'Rohan Bhatia',
    service: 'Return with salary and other sources',
    amount: 3500,
  });
  await agree(tx, banerjee, { client: 'Darjeeling Leaf Traders', service: 'GST return', amount: 1800 });
};

/** What one client pays for a service, in place of the firm's usual price. */
const agree = async (
  tx: Tx,
  { firmId }: DemoFirm,
  { client, service, amount }: { client: string; service: string; amount: number },
) => {
  const [known] = await tx
    .select({ id: clients.id })
    .from(clients)
    .where(and(eq(clients.firmId, firmId), eq(clients.name, client)));
  const [usual] = await tx
    .select()
    .from(rateCards)
    .where(and(eq(rateCards.firmId, firmId), eq(rateCards.name, service)));
  if (known && usual)
    await tx.insert(rateCards).values({
      firmId,
      clientId: known.id,
      globalRateCardId: usual.globalRateCardId,
      name: service,
      section: usual.section,
      category: usual.category,
      amount,
    });
};
