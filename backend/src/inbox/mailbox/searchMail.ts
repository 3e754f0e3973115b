import { and, eq, inArray, isNotNull } from 'drizzle-orm';
import { inFirm } from '../../database/database.ts';
import { connectedAccounts } from '../inboxTables.ts';
import { mailboxMails } from './mailboxTables.ts';
import { withMailbox } from './readMail.ts';

const PATIENCE_MS = 4000;
const MOST_FOUND = 2000;

/**
 * Mails whose text holds the words: only their mailbox knows it. One that takes too long is left out, and its mails are
 * found by sender, subject and first words alone.
 */
export const searchMailboxes = async (firm: { firmId: string }, words: string, accountId?: string) => {
  const accounts = await inFirm(firm, tx =>
    tx
      .select({ id: connectedAccounts.id })
      .from(connectedAccounts)
      .where(
        and(
          eq(connectedAccounts.firmId, firm.firmId),
          isNotNull(connectedAccounts.credentials),
          eq(connectedAccounts.status, 'active'),
          accountId ? eq(connectedAccounts.id, accountId) : undefined,
        ),
      ),
  );
  const found = await Promise.all(
    accounts.map(({ id }) => searchMailbox({ firmId: firm.firmId, id }, words).catch(() => [])),
  );
  return found.flat();
};

const searchMailbox = async (account: { firmId: string; id: string }, words: string) => {
  const searching = withMailbox(
    account,
    async client => {
      const lock = await client.getMailboxLock('INBOX');
      try {
        return (await client.search({ body: words }, { uid: true })) || [];
      } finally {
        lock.release();
      }
    },
    PATIENCE_MS,
  );
  const uids = (await searching).slice(-MOST_FOUND);
  if (uids.length === 0) return [];
  const rows = await inFirm(account, tx =>
    tx
      .select({ id: mailboxMails.messageId })
      .from(mailboxMails)
      .where(
        and(
          eq(mailboxMails.firmId, account.firmId),
          eq(mailboxMails.accountId, account.id),
          eq(mailboxMails.folder, 'inbox'),
          inArray(mailboxMails.uid, uids),
        ),
      ),
  );
  return rows.map(({ id }) => id);
};
