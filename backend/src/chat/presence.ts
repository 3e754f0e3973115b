import type { Presence } from '@morvela/contract/chat';
import { sql } from 'drizzle-orm';
import { inFirm, querySystemWithin, type Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { findStates } from '../realtime/presence.ts';

/** Where these colleagues are just now. People of other firms are left out. */
export const findPresence = async (member: Member, userIds: string[]) => {
  const states = await findStates(member.firmId);
  return inFirm(member, async tx => {
    const { rows } = await tx.execute<{ userId: string; huddleSince: string | null }>(sql`
      select m.user_id as "userId", (
        select min(h.started_at) from huddles h
        where h.firm_id = m.firm_id and h.ended_at is null and m.user_id = any (h.present_ids)
      ) as "huddleSince"
      from members m where m.firm_id = ${member.firmId} and m.user_id in ${userIds}`);
    const busy = await findBusy(
      tx,
      rows.map(({ userId }) => userId),
    );
    return rows.map(({ userId, huddleSince }): Presence => ({
      userId,
      status: busy.has(userId) ? 'in_huddle' : STATUS[states.get(userId) ?? 'offline'],
      huddleSince: huddleSince ? new Date(huddleSince).toISOString() : undefined,
    }));
  });
};

const STATUS = { active: 'online', away: 'away', offline: 'offline' } as const;

/** Who of these people is in a call, in any firm: that they are busy is all that another firm may know. */
export const findBusy = async (tx: Tx, userIds: string[], exceptHuddleId: string | null = null) => {
  const { rows } = await querySystemWithin<{ userId: string }>(
    tx,
    `select person as "userId" from unnest($1::uuid[]) person where exists (
       select from huddles where ended_at is null and person = any (present_ids) and id is distinct from $2)`,
    [userIds, exceptHuddleId],
  );
  return new Set(rows.map(({ userId }) => userId));
};
