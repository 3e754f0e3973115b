import type { Presence } from '@morvela/contract/chat';
import { sql } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { connectionsOf } from '../realtime/connections.ts';

/** Where these colleagues are just now. People of other firms are left out. */
export const findPresence = (member: Member, userIds: string[]) =>
  inFirm(member, async tx => {
    const { rows } = await tx.execute<{ userId: string; huddleSince: string | null }>(sql`
      select m.user_id as "userId", (
        select min(h.started_at) from huddles h
        where h.firm_id = m.firm_id and h.ended_at is null and m.user_id = any (h.present_ids)
      ) as "huddleSince"
      from members m where m.firm_id = ${member.firmId} and m.user_id in ${userIds}`);
    return rows.map(({ userId, huddleSince }): Presence =>
      huddleSince
        ? { userId, status: 'in_huddle', huddleSince: new Date(huddleSince).toISOString() }
        : { userId, status: statusByDevices(member.firmId, userId) },
    );
  });

/** At any one of their devices is there. */
const statusByDevices = (firmId: string, userId: string) => {
  const connections = [...connectionsOf(firmId, userId)];
  if (connections.length === 0) return 'offline';
  return connections.some(({ state }) => state === 'active') ? 'online' : 'away';
};
