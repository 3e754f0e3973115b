import type { NotificationCategory, NotificationRecord } from '@morvela/contract/notifications';
import { sql } from 'drizzle-orm';
import { afterCommit, type Tx } from '../database/database.ts';
import { publish } from '../realtime/publish.ts';
import { notifications } from './notificationTable.ts';
import { lockUnread } from './lockUnread.ts';
import { findUnread } from './unread.ts';

export type Notice = {
  category: NotificationCategory;
  /** In capitals, such as TASK_ASSIGNED. */
  type: string;
  title: string;
  body?: string;
  /** A route of the screens, such as `/mdm?thread=…`. */
  linkPath?: string;
};

/**
 * Tells these people of a firm, in their bell and on their desktops. Others who want to tell them something wait until
 * this transaction ends, so call it last, and once for everybody who gets the same notice.
 */
export const notify = async (tx: Tx, firmId: string, userIds: readonly string[], notice: Notice) => {
  if (userIds.length === 0) return;
  const rows = userIds.map(userId => ({
    ...notice,
    firmId,
    userId,
    createdAt: nowOrAfterLatest(firmId, userId),
  }));
  // They run in this order, though none waits for the answer to the one before.
  const [, unreadBefore, added] = await Promise.all([
    lockUnread(tx, firmId, userIds),
    findUnread(tx, firmId, userIds),
    tx.insert(notifications).values(rows).returning(),
  ]);
  afterCommit(tx, () => {
    for (const row of added) {
      const notification = toNotificationRecord(row);
      const before = unreadBefore.find(({ userId }) => userId === row.userId);
      publish(firmId, [row.userId], {
        type: 'notification-created',
        data: {
          firmId,
          unread: (before?.unread ?? 0) + 1,
          latestAt: notification.createdAt,
          notification,
        },
      });
    }
  });
};

/** The screens know new notifications by a later time than any they have seen. */
const nowOrAfterLatest = (firmId: string, userId: string) =>
  sql`greatest(clock_timestamp()::timestamptz(3), (
    select max(created_at) + interval '1 millisecond' from notifications
    where firm_id = ${firmId} and user_id = ${userId}))`;

export const toNotificationRecord = (row: typeof notifications.$inferSelect): NotificationRecord => ({
  id: row.id,
  category: row.category,
  type: row.type,
  title: row.title,
  body: row.body,
  linkPath: row.linkPath,
  createdAt: row.createdAt.toISOString(),
  readAt: row.readAt?.toISOString() ?? null,
});
