import { and, eq, isNull, like } from 'drizzle-orm';
import { afterCommit, inFirm, querySystemWithin, type Tx } from '../../database/database.ts';
import type { Member } from '../../http/member.ts';
import { badRequest } from '../../http/refusals.ts';
import { startJob } from '../../jobs/jobs.ts';
import { seal } from '../../secrets/sealedText.ts';
import { connectedAccounts, inboxMessages } from '../inboxTables.ts';
import { publishUnreadInbox } from '../unreadInbox.ts';
import { askForHistory } from './askForHistory.ts';
import { threadIdOf } from './numbers.ts';
import { whatsAppNumbers } from './whatsAppTable.ts';

type NewNumber = { wabaId: string; phoneNumberId: string; label: string; token: string };

/** A number that was connected before goes on with its conversations. */
export const keepNumber = async (member: Member, { wabaId, phoneNumberId, label, token }: NewNumber) => {
  const { firmId } = member;
  const sealed = await seal(token);
  await inFirm(member, async tx => {
    await refuseNumberOfOthers(tx, firmId, phoneNumberId);
    const [account] = await tx
      .insert(connectedAccounts)
      .values({ firmId, provider: 'whatsapp', label })
      .onConflictDoUpdate({
        target: [connectedAccounts.firmId, connectedAccounts.provider, connectedAccounts.label],
        set: { status: 'active', isEmbedded: false },
      })
      .returning({ id: connectedAccounts.id });
    const accountId = account?.id ?? '';
    const number = { businessAccountId: wabaId, phoneNumberId, token: sealed };
    await tx
      .insert(whatsAppNumbers)
      .values({ firmId, accountId, ...number })
      .onConflictDoUpdate({ target: whatsAppNumbers.accountId, set: number });
    await tx
      .update(inboxMessages)
      .set({ accountId })
      .where(
        and(
          eq(inboxMessages.firmId, firmId),
          isNull(inboxMessages.accountId),
          like(inboxMessages.threadId, threadIdOf(label, '%')),
        ),
      );
    await startJob(tx, member, askForHistory, { accountId });
    afterCommit(tx, () => void publishUnreadInbox(firmId));
  });
};

const refuseNumberOfOthers = async (tx: Tx, firmId: string, phoneNumberId: string) => {
  const { rows } = await querySystemWithin(
    tx,
    'select 1 from whatsapp_numbers where phone_number_id = $1 and firm_id <> $2',
    [phoneNumberId, firmId],
  );
  if (rows.length > 0)
    throw badRequest(
      'This number is connected to another firm in Morvela. It has to be disconnected there first.',
    );
};
