import { and, eq, isNotNull, isNull } from 'drizzle-orm';
import { findClient } from '../clients/clientAccess.ts';
import { inFirm, type Tx } from '../database/database.ts';
import { forbidden, notFound } from '../http/refusals.ts';
import { can, type Member } from '../http/member.ts';
import { globalRateCards, rateCards } from './rateTables.ts';

/** A price of the firm's own, or with a client for that one. */
export const setEffectiveRate = (
  member: Member,
  globalRateCardId: string,
  { clientId, amount }: { clientId?: string; amount: number },
) =>
  inFirm(member, async tx => {
    await checkMayPrice(tx, member, clientId);
    const [entry] = await tx.select().from(globalRateCards).where(eq(globalRateCards.id, globalRateCardId));
    if (!entry) throw notFound('Service not found');
    const { name, section, category } = entry;
    await tx
      .insert(rateCards)
      .values({ firmId: member.firmId, clientId, globalRateCardId, name, section, category, amount })
      .onConflictDoUpdate({
        target: [rateCards.firmId, rateCards.clientId, rateCards.globalRateCardId],
        targetWhere: isNotNull(rateCards.globalRateCardId),
        set: { amount },
      });
  });

/** The next price in line applies again: the firm's for a client, the scale's for the firm. */
export const clearEffectiveRate = (member: Member, globalRateCardId: string, clientId?: string) =>
  inFirm(member, async tx => {
    await checkMayPrice(tx, member, clientId);
    await tx
      .delete(rateCards)
      .where(
        and(
          eq(rateCards.firmId, member.firmId),
          eq(rateCards.globalRateCardId, globalRateCardId),
          clientId ? eq(rateCards.clientId, clientId) : isNull(rateCards.clientId),
        ),
      );
  });

/** Each kind of price stands on a page of its own, which the person has to see as well. */
const PRICING_RIGHTS = {
  ofClient: ['clients:view', 'finances:view'],
  ofFirm: ['settings:view', 'settings:update'],
} as const;

const checkMayPrice = async (tx: Tx, member: Member, clientId: string | undefined) => {
  const rights = PRICING_RIGHTS[clientId ? 'ofClient' : 'ofFirm'];
  if (!rights.every(right => can(member, right)))
    throw forbidden('You do not have permission to change these prices.');
  if (clientId) await findClient(tx, member, clientId);
};
