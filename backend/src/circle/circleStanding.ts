import type { CircleCounts, CircleGate, CircleMe, CircleOwnProfile } from '@morvela/contract/circle';
import { and, count, eq } from 'drizzle-orm';
import { inFirm, type Tx } from '../database/database.ts';
import { firms } from '../firms/firmTable.ts';
import { can, type Member } from '../http/member.ts';
import { countUnreadCircleMessages } from './circleMessages.ts';
import { circleAccessRequests, circleFirms, circleMembers } from './circleTables.ts';

type CircleMemberRow = typeof circleMembers.$inferSelect;

/** Whether the person may use the circle, and if not, why. */
export const findCircleMe = (member: Member) =>
  inFirm(member, async (tx): Promise<CircleMe> => {
    const { firmId, userId } = member;
    const canManage = can(member, 'circle:manage');
    const [firm] = await tx
      .select({ id: firms.id, name: firms.name, enrolledAt: circleFirms.enrolledAt })
      .from(firms)
      .leftJoin(circleFirms, eq(circleFirms.firmId, firms.id))
      .where(eq(firms.id, firmId));
    const own = await findCircleMember(tx, member);
    const [accessRequest] = await tx
      .select({ id: circleAccessRequests.id })
      .from(circleAccessRequests)
      .where(and(eq(circleAccessRequests.firmId, firmId), eq(circleAccessRequests.userId, userId)));
    const closed = canManage ? 'enroll' : 'firm_off';
    const gate = firm?.enrolledAt ? gateOf(own) : closed;
    return {
      gate,
      canManage,
      firm: { id: firmId, name: firm?.name ?? '' },
      accessRequest: accessRequest ?? null,
      ...(own && ['ok', 'restricted'].includes(gate) && { member: toOwnProfile(own) }),
    };
  });

const findCircleMember = async (tx: Tx, { firmId, userId }: Member) => {
  const [own] = await tx
    .select()
    .from(circleMembers)
    .where(and(eq(circleMembers.firmId, firmId), eq(circleMembers.userId, userId)));
  return own;
};

const gateOf = (own: CircleMemberRow | undefined): CircleGate => {
  if (own?.status === 'REMOVED') return 'removed';
  if (!own?.hasAccess) return 'no_access';
  return own.status === 'RESTRICTED' ? 'restricted' : 'ok';
};

const toOwnProfile = (row: CircleMemberRow): CircleOwnProfile => ({
  id: row.id,
  skills: row.skills,
  statusReason: row.statusReason,
  headline: row.headline,
  about: row.about,
  yearsExperience: row.yearsExperience,
  availability: row.availability,
  location: row.location,
  isPublished: row.isPublished,
  verification: {
    status: row.verificationStatus,
    registrationNo: row.registrationNo,
    requestedAt: row.verificationRequestedAt?.toISOString() ?? null,
    decidedAt: row.verificationDecidedAt?.toISOString() ?? null,
    reason: row.verificationReason,
  },
});

// As long as nobody can post a requirement or keep a list of members, there are none.
const NOTHING_POSTED = {
  pendingResponses: 0,
  myCircle: 0,
  actionableBoard: 0,
  openPosts: 0,
  activeAssigned: 0,
};

export const countForCircle = (member: Member) =>
  inFirm(member, async (tx): Promise<CircleCounts> => {
    const [requests] = await tx
      .select({ total: count() })
      .from(circleAccessRequests)
      .where(eq(circleAccessRequests.firmId, member.firmId));
    return {
      ...NOTHING_POSTED,
      pendingAccessRequests: can(member, 'circle:manage') ? (requests?.total ?? 0) : 0,
      unreadMessages: await countUnreadCircleMessages(tx, member),
    };
  });
