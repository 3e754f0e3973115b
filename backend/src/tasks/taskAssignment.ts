import { canAssignTask } from '@morvela/contract/taskRights';
import { and, eq } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { badRequest, forbidden } from '../http/refusals.ts';
import { members, roles } from '../users/userTables.ts';

/** Somebody of the firm to whom this person may give a task. */
export const findAssignee = async (tx: Tx, member: Member, userId: string) => {
  const [person] = await tx
    .select({
      name: members.name,
      status: members.status,
      rank: roles.rank,
      reportsToUserId: members.reportsToUserId,
    })
    .from(members)
    .innerJoin(roles, eq(roles.id, members.roleId))
    .where(and(eq(members.firmId, member.firmId), eq(members.userId, userId)));
  if (!person) throw badRequest('The assignee is not a member of your firm.');
  if (person.status !== 'ACTIVE')
    throw badRequest(`${person.name} is deactivated and cannot be given tasks.`);
  if (!canAssignTask(member, { userId, rank: person.rank }))
    throw forbidden(`${person.name} is more senior than you, so you cannot assign tasks to them.`);
  return person;
};

export const nameOf = async (tx: Tx, { firmId }: Member, userId: string | null) => {
  if (!userId) return null;
  const [person] = await tx
    .select({ name: members.name })
    .from(members)
    .where(and(eq(members.firmId, firmId), eq(members.userId, userId)));
  return person?.name ?? null;
};
