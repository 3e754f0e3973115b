import type { Client, ClientListQuery } from '@morvela/contract/clients';
import { and, asc, count, eq, getTableColumns, isNotNull, ne } from 'drizzle-orm';
import { holdsWords } from '../database/holdsWords.ts';
import { inFirm, type Tx } from '../database/database.ts';
import { lastPageOf } from '../database/lastPageOf.ts';
import { withoutNulls } from '../database/withoutNulls.ts';
import type { Member } from '../http/member.ts';
import { notFound } from '../http/refusals.ts';
import { unseal } from '../identity/sealedText.ts';
import { members } from '../users/userTables.ts';
import { ownClient, visibleClients } from './clientAccess.ts';
import { clientLogins, clients, clientSearchText } from './clientTable.ts';

const { firmId: _firm, createdByUserId: _author, gstin: _secret, ...shownColumns } = getTableColumns(clients);

const selectClients = (tx: Tx) =>
  tx
    .select({
      client: shownColumns,
      assigneeName: members.name,
      passwordAlreadyChanged: clientLogins.isOwnPassword,
    })
    .from(clients)
    .leftJoin(members, and(eq(members.firmId, clients.firmId), eq(members.userId, clients.assignedToUserId)))
    .leftJoin(
      clientLogins,
      and(eq(clientLogins.firmId, clients.firmId), eq(clientLogins.clientId, clients.id)),
    );

type Row = Awaited<ReturnType<typeof selectClients>>[number];

const toClient = ({ client, assigneeName, passwordAlreadyChanged }: Row): Client => ({
  ...withoutNulls(client),
  createdAt: client.createdAt.toISOString(),
  passwordAlreadyChanged: passwordAlreadyChanged ?? undefined,
  assignedTo:
    client.assignedToUserId && assigneeName ? { id: client.assignedToUserId, name: assigneeName } : undefined,
});

/** The clients that this person may see, by name. */
export const listClients = (
  member: Member,
  query: Required<Pick<ClientListQuery, 'page' | 'limit'>> & ClientListQuery,
) =>
  inFirm(member, async tx => {
    const { page, limit, search, isActive } = query;
    const where = and(
      eq(clients.firmId, member.firmId),
      isActive === undefined ? undefined : eq(clients.isActive, isActive),
      ...holdsWords(clientSearchText, search),
      visibleClients(member),
    );
    const [[counted], rows] = await Promise.all([
      tx.select({ total: count() }).from(clients).where(where),
      selectClients(tx)
        .where(where)
        .orderBy(asc(clients.name), asc(clients.id))
        .limit(limit)
        .offset((page - 1) * limit),
    ]);
    const total = counted?.total ?? 0;
    return {
      data: rows.map(toClient),
      meta: { total, page, limit, lastPage: lastPageOf(total, limit) },
    };
  });

export const getClient = (member: Member, clientId: string): Promise<Client> =>
  inFirm(member, async tx => {
    const [[found], [sealed]] = await Promise.all([
      selectClients(tx).where(ownClient(member, clientId)),
      tx.select({ gstin: clients.gstin }).from(clients).where(ownClient(member, clientId)),
    ]);
    if (!found) throw notFound('Client not found');
    const gstin = sealed?.gstin ? await unseal(sealed.gstin) : null;
    return { ...toClient(found), gstin: gstin ?? undefined };
  });

export const listClientGroups = (member: Member) =>
  inFirm(member, async tx => {
    const rows = await tx
      .selectDistinct({ name: clients.groupName })
      .from(clients)
      .where(
        and(
          eq(clients.firmId, member.firmId),
          isNotNull(clients.groupName),
          ne(clients.groupName, ''),
          visibleClients(member),
        ),
      )
      .orderBy(asc(clients.groupName));
    return rows.map(({ name }) => name ?? '');
  });
