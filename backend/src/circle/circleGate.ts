import type { CircleGate } from '@morvela/contract/circle';
import { and, eq } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';
import { firms } from '../firms/firmTable.ts';
import { can, type Member } from '../http/member.ts';
import { forbidden } from '../http/refusals.ts';
import { circleFirms, circleMembers } from './circleTables.ts';

type CircleMemberRow = typeof circleMembers.$inferSelect;

/** Where the person stands: the firm joins first, and then lets in one by one. */
export const findCirclePlace = async (tx: Tx, member: Member) => {
  const { firmId, userId } = member;
  const [firm] = await tx
    .select({ id: firms.id, name: firms.name, enrolledAt: circleFirms.enrolledAt })
    .from(firms)
    .leftJoin(circleFirms, eq(circleFirms.firmId, firms.id))
    .where(eq(firms.id, firmId));
  const [own] = await tx
    .select()
    .from(circleMembers)
    .where(and(eq(circleMembers.firmId, firmId), eq(circleMembers.userId, userId)));
  const closed: CircleGate = can(member, 'circle:manage') ? 'enroll' : 'firm_off';
  const gate = firm?.enrolledAt ? gateOf(own) : closed;
  return { firm, gate, own: own && isOpen(gate) ? own : undefined };
};

const gateOf = (own: CircleMemberRow | undefined): CircleGate => {
  if (own?.status === 'REMOVED') return 'removed';
  if (!own?.hasAccess) return 'no_access';
  return own.status === 'RESTRICTED' ? 'restricted' : 'ok';
};

/** Who is restricted takes on nothing new, but still reads. */
const isOpen = (gate: CircleGate) => gate === 'ok' || gate === 'restricted';

/** For everything behind the circle's gate. */
export const findOwnCircleMember = async (tx: Tx, member: Member) => {
  const { own } = await findCirclePlace(tx, member);
  if (!own) throw forbidden('The circle is not open to you.', 'CIRCLE_CLOSED');
  return own;
};
