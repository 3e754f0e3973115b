import type { InboxChannel } from '@morvela/contract/inbox';
import type { ConnectedAccount, InboxProvider } from '@morvela/contract/integrations';
import { asc, eq } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import { can, type Member } from '../http/member.ts';
import { badRequest, notFound } from '../http/refusals.ts';
import { connectedAccounts } from './inboxTables.ts';
import { CHANNEL_RIGHTS } from './unreadInbox.ts';
import { stopMessages } from './whatsapp/leaveAccount.ts';

const channelOf = (provider: InboxProvider): InboxChannel => (provider === 'whatsapp' ? 'whatsapp' : 'email');

/** Whoever doesn't see the firm's settings knows the accounts of their own channels. */
export const listConnectedAccounts = (member: Member) =>
  inFirm(member, async tx => {
    const accounts = await tx
      .select()
      .from(connectedAccounts)
      .where(eq(connectedAccounts.firmId, member.firmId))
      .orderBy(asc(connectedAccounts.connectedAt));
    return accounts
      .filter(
        ({ provider }) => can(member, 'settings:view') || can(member, CHANNEL_RIGHTS[channelOf(provider)]),
      )
      .map(({ id, provider, label, status, connectedAt }): ConnectedAccount => ({
        id,
        provider,
        label,
        status,
        connectedAt: connectedAt.toISOString(),
      }));
  });

export const disconnectAccount = (member: Member, accountId: string) =>
  inFirm(member, async tx => {
    await stopMessages(tx, member, accountId);
    const removed = await tx
      .delete(connectedAccounts)
      .where(eq(connectedAccounts.id, accountId))
      .returning({ id: connectedAccounts.id });
    if (removed.length === 0) throw notFound('This account is no longer connected.');
  });

const NAMES: Record<Exclude<InboxProvider, 'whatsapp'>, string> = {
  gmail: 'Gmail mailboxes',
  outlook: 'Outlook mailboxes',
  yahoo: 'Yahoo mailboxes',
};

/** No channel reaches the outside yet, so nothing is taken that could not be used. */
export const refuseToConnect = (provider: keyof typeof NAMES): never => {
  throw badRequest(
    `${NAMES[provider]} cannot be connected yet: this Morvela server has no service for them. Nothing was stored.`,
  );
};
