import { and, eq, inArray, sql } from 'drizzle-orm';
import type { ImapFlow } from 'imapflow';
import { afterCommit, inFirm } from '../../database/database.ts';
import { type AccountRow, inboxMessages } from '../inboxTables.ts';
import { publishUnreadInbox } from '../unreadInbox.ts';
import { mailboxMails } from './mailboxTables.ts';

/** Tells the mailbox what was read here, and takes over what was read or marked as unread elsewhere. */
export const exchangeReadMarks = async (client: ImapFlow, account: AccountRow, path: string) => {
  const lock = await client.getMailboxLock(path);
  try {
    const pending = await findPending(account);
    if (pending.length > 0) {
      const uids = pending.map(({ uid }) => uid).join(',');
      await client.messageFlagsAdd(uids, [String.raw`\Seen`], { uid: true });
      await inFirm(account, tx =>
        tx
          .update(inboxMessages)
          .set({ isMarkPending: false })
          .where(
            and(
              eq(inboxMessages.firmId, account.firmId),
              inArray(
                inboxMessages.id,
                pending.map(({ id }) => id),
              ),
            ),
          ),
      );
    }
    await takeMarks(account, (await client.search({ seen: false }, { uid: true })) || []);
  } finally {
    lock.release();
  }
};

const isInInboxOf = ({ firmId, id }: AccountRow) =>
  and(eq(mailboxMails.firmId, firmId), eq(mailboxMails.accountId, id), eq(mailboxMails.folder, 'inbox'));

const findPending = (account: AccountRow) =>
  inFirm(account, tx =>
    tx
      .select({ id: inboxMessages.id, uid: mailboxMails.uid })
      .from(inboxMessages)
      .innerJoin(mailboxMails, and(isInInboxOf(account), eq(mailboxMails.messageId, inboxMessages.id)))
      .where(
        and(
          eq(inboxMessages.firmId, account.firmId),
          eq(inboxMessages.accountId, account.id),
          eq(inboxMessages.isMarkPending, true),
        ),
      )
      .limit(1000),
  );

/** Whoever puts an unread mail away in another program has dealt with it, too. All mails must have been taken over. */
const takeMarks = (account: AccountRow, unseen: number[]) =>
  inFirm(account, async tx => {
    const { rowCount } = await tx.execute(sql`
      with unseen as materialized (
        select message_id from unnest(${`{${unseen.join(',')}}`}::bigint[]) asked (uid)
        join mailbox_mails m on m.firm_id = ${account.firmId} and m.account_id = ${account.id}
          and m.folder = 'inbox' and m.uid = asked.uid)
      update inbox_messages set is_unread = not is_unread
      where firm_id = ${account.firmId} and account_id = ${account.id} and direction = 'inbound'
        and not is_mark_pending and is_unread <> (id in (select message_id from unseen))`);
    if (rowCount) afterCommit(tx, () => void publishUnreadInbox(account.firmId));
  });
