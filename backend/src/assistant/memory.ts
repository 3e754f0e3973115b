import type { AssistantMemory } from '@morvela/contract/assistant';
import { and, desc, eq, isNotNull, isNull, sql } from 'drizzle-orm';
import { findClient, visibleClients } from '../clients/clientAccess.ts';
import { clients } from '../clients/clientTable.ts';
import { inFirm, type Tx } from '../database/database.ts';
import { takeTurn } from '../database/takeTurn.ts';
import type { Member } from '../http/member.ts';
import { assistantMemories } from './assistantTables.ts';

/** Of each kind; what is oldest is forgotten. */
const MOST_MEMORIES = 30;

const ownMemories = ({ firmId, userId }: Member) =>
  and(eq(assistantMemories.firmId, firmId), eq(assistantMemories.userId, userId));

/** The latest first. Of a client that the person may no longer see, nothing is told. */
export const readMemory = (member: Member): Promise<AssistantMemory> =>
  inFirm(member, async tx => {
    const [profile, ofClients] = await Promise.all([
      tx
        .select({ content: assistantMemories.content })
        .from(assistantMemories)
        .where(and(ownMemories(member), isNull(assistantMemories.clientId)))
        .orderBy(desc(assistantMemories.updatedAt)),
      tx
        .select({ name: clients.name, summary: assistantMemories.content })
        .from(assistantMemories)
        .innerJoin(clients, eq(clients.id, assistantMemories.clientId))
        .where(and(ownMemories(member), eq(clients.firmId, member.firmId), visibleClients(member)))
        .orderBy(desc(assistantMemories.updatedAt)),
    ]);
    return { profile: profile.map(({ content }) => content), clients: ofClients };
  });

export const clearMemory = (member: Member) =>
  inFirm(member, tx => tx.delete(assistantMemories).where(ownMemories(member)));

/** Of a client the latest counts alone; of the person, each thing once. */
export const remember = (member: Member, content: string, clientId: string | null) =>
  inFirm(member, async tx => {
    const { firmId, userId } = member;
    await takeTurn(tx, firmId, `assistant memory ${userId}`);
    if (clientId) await findClient(tx, member, clientId);
    const isSame = clientId
      ? eq(assistantMemories.clientId, clientId)
      : and(isNull(assistantMemories.clientId), eq(assistantMemories.content, content));
    await tx.delete(assistantMemories).where(and(ownMemories(member), isSame));
    await tx.insert(assistantMemories).values({ firmId, userId, clientId, content });
    await forgetOldest(tx, member, clientId !== null);
  });

const forgetOldest = async (tx: Tx, member: Member, isOfClients: boolean) => {
  const isKind = isOfClients ? isNotNull(assistantMemories.clientId) : isNull(assistantMemories.clientId);
  const kept = tx
    .select({ id: assistantMemories.id })
    .from(assistantMemories)
    .where(and(ownMemories(member), isKind))
    .orderBy(desc(assistantMemories.id))
    .limit(MOST_MEMORIES);
  await tx
    .delete(assistantMemories)
    .where(and(ownMemories(member), isKind, sql`${assistantMemories.id} not in ${kept}`));
};
