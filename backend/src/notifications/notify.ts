import type { NotificationCategory, NotificationRecord } from '@morvela/contract/notifications';
import { afterCommit, type Tx } from '../database/database.ts';
import { publish } from '../realtime/publish.ts';
import { notifications } from './notificationTable.ts';
import { takeTurns } from './takeTurns.ts';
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
  const recipients = await takeTurns(tx, firmId, userIds);
  if (recipients.length === 0) return;
  const unreadBefore = await findUnread(tx, firmId, recipients);
  const added = await tx
    .insert(notifications)
    .values(
      unreadBefore.map(({ userId, latestAt }) => ({
        ...notice,
        firmId,
        userId,
        createdAt: nowOrAfter(latestAt),
      })),
    )
    .returning();
  afterCommit(tx, () => {
    for (const [index, row] of added.entries()) {
      const notification = toNotificationRecord(row);
      const unread = (unreadBefore[index]?.unread ?? 0) + 1;
      publish(firmId, [row.userId], {
        type: 'notification-created',
        data: { firmId, unread, latestAt: notification.createdAt, notification },
      });
    }
  });
};

/** The screens know new notifications by a later time than they have seen. */
const nowOrAfter = (latestAt: string | null) =>
  new Date(latestAt ? Math.max(Date.now(), Date.parse(latestAt) + 1) : Date.now());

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
