import type { UnreadStatus } from '@morvela/contract/notifications';
import { sql } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';

/** What each of these people of the firm has unread, of one category or of all. */
export const findUnread = async (tx: Tx, firmId: string, userIds: readonly string[], category?: string) => {
  const ofCategory = category ? sql`and n.category = ${category}` : sql``;
  const { rows } = await tx.execute<{ userId: string } & UnreadStatus>(sql`
    select m.user_id as "userId",
      (select count(*)::int from notifications n
        where n.firm_id = m.firm_id and n.user_id = m.user_id and n.read_at is null ${ofCategory}) as unread,
      (select max(n.created_at) from notifications n
        where n.firm_id = m.firm_id and n.user_id = m.user_id ${ofCategory}) as "latestAt"
    from members m where m.firm_id = ${firmId} and m.user_id in ${userIds}`);
  return rows.map(({ userId, unread, latestAt }) => ({
    userId,
    unread,
    latestAt: latestAt && new Date(latestAt).toISOString(),
  }));
};
