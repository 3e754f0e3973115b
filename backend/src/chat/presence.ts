import type { Presence } from '@morvela/contract/chat';
import { sql } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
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
    return rows.map(({ userId, huddleSince }): Presence =>
      huddleSince
        ? { userId, status: 'in_huddle', huddleSince: new Date(huddleSince).toISOString() }
        : { userId, status: STATUS[states.get(userId) ?? 'offline'] },
    );
  });
};

const STATUS = { active: 'online', away: 'away', offline: 'offline' } as const;
