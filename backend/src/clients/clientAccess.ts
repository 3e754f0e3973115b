import { hasPermission } from '@morvela/contract/permissions';
import { and, eq, or, type SQL, sql } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { notFound } from '../http/refusals.ts';
import { tasks } from '../tasks/taskTable.ts';
import { clients } from './clientTable.ts';

/** Clients that are not assigned to them, people know from their tasks. Undefined for who sees every client. */
export const visibleClients = (
  member: Pick<Member, 'firmId' | 'userId' | 'permissions'>,
): SQL | undefined => {
  if (hasPermission(member.permissions, 'clients:view.all')) return undefined;
  const { firmId, userId } = member;
  const own = and(
    eq(clients.firmId, firmId),
    or(eq(clients.assignedToUserId, userId), eq(clients.createdByUserId, userId)),
  );
  const inOwnTask = and(
    eq(tasks.firmId, firmId),
    or(
      eq(tasks.assignedToUserId, userId),
      eq(tasks.reportedToUserId, userId),
      eq(tasks.createdByUserId, userId),
    ),
  );
  // Gathered first, each by its index: somebody knows a few hundred of a firm's many thousand clients.
  return sql`${clients.id} in (
    select ${clients.id} from ${clients} where ${own}
    union select ${tasks.clientId} from ${tasks} where ${inOwnTask}
  )`;
};

export const ownClient = (member: Member, clientId: string) =>
  and(eq(clients.firmId, member.firmId), eq(clients.id, clientId), visibleClients(member));

/** Another firm's client, or one that this person may not see, is simply not there. */
export const findClient = async (tx: Tx, member: Member, clientId: string) => {
  const [client] = await tx
    .select()
    .from(clients)
    .where(ownClient(member, clientId))
    // A rename waits until whoever copies the name is done.
    .for('key share');
  if (!client) throw notFound('Client not found');
  return client;
};
