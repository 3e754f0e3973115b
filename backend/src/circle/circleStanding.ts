import type { CircleCounts, CircleMe, CircleOwnProfile } from '@morvela/contract/circle';
import { and, count, eq } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import { can, type Member } from '../http/member.ts';
import { findCirclePlace } from './circleGate.ts';
import { countUnreadCircleMessages } from './circleMessages.ts';
import { circleAccessRequests, type circleMembers } from './circleTables.ts';

type CircleMemberRow = typeof circleMembers.$inferSelect;

/** Whether the person may use the circle, and if not, why. */
export const findCircleMe = (member: Member) =>
  inFirm(member, async (tx): Promise<CircleMe> => {
    const { firmId, userId } = member;
    const { firm, gate, own } = await findCirclePlace(tx, member);
    const [accessRequest] = await tx
      .select({ id: circleAccessRequests.id })
      .from(circleAccessRequests)
      .where(and(eq(circleAccessRequests.firmId, firmId), eq(circleAccessRequests.userId, userId)));
    return {
      gate,
      canManage: can(member, 'circle:manage'),
      firm: { id: firmId, name: firm?.name ?? '' },
      accessRequest: accessRequest ?? null,
      ...(own && { member: toOwnProfile(own) }),
    };
  });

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
