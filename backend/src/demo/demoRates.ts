import { and, eq } from 'drizzle-orm';
import { clients } from '../clients/clientTable.ts';
import type { Tx } from '../database/database.ts';
import { globalRateCards, rateCards } from '../rates/rateTables.ts';
import type { Demo, DemoFirm } from './demoData.ts';

/** Prices that the firms began with, and what the recommended scale calls the same service. */
const IN_SCALE = [
  ['GST return, monthly', 'GST return'],
  ['TDS return, quarterly', 'TDS or TCS return with more than 5 entries'],
  ['Income tax return', 'Return with salary and other sources'],
  ['Tax audit', 'Tax audit'],
  ['Annual filing with the ROC', 'Annual filing with the Registrar'],
  ['Reply to a notice', 'Reply to a GST notice'],
] as const;

export const addDemoRates = async (tx: Tx, { sharma, banerjee }: Demo) => {
  const scale = await tx.select().from(globalRateCards);
  for (const { firmId } of [sharma, banerjee])
    for (const [price, service] of IN_SCALE) {
      const entry = scale.find(({ name }) => name === service);
      await tx
        .update(rateCards)
        .set({ globalRateCardId: entry?.id, name: service, section: entry?.section })
        .where(and(eq(rateCards.firmId, firmId), eq(rateCards.name, price)));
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
