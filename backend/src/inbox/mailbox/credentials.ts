import { eq } from 'drizzle-orm';
import { inFirm } from '../../database/database.ts';
import { Refusal } from '../../http/refusals.ts';
import { seal, unseal } from '../../secrets/sealedText.ts';
import type { settings } from '../../settings.ts';
import { type AccountRow, connectedAccounts } from '../inboxTables.ts';
import { askForTokens } from './tokens.ts';

/** A password made for us alone, or the keys of a sign-in on the provider's page. */
export type Credentials = { password: string } | SignInKeys;
export type SignInKeys = { refreshToken: string; accessToken: string; expiresAt: number };

export type MailProvider = keyof typeof settings.mailboxes;

export type Mailbox = { provider: MailProvider; address: string; credentials: Credentials };

const EARLY_MS = 60_000;

/** The mailbox did not let us in: somebody has to connect it again. */
export class MailboxRefused extends Refusal {
  constructor() {
    super(
      502,
      'The mailbox does not accept its password any more. Connect it again in Settings → Integrations.',
    );
  }
}

/** With keys that still open it. */
export const mailboxOf = async (account: AccountRow): Promise<Mailbox> => {
  const opened = account.credentials && (await unseal(account.credentials));
  if (!opened) throw new MailboxRefused();
  const mailbox = { provider: account.provider as MailProvider, address: account.label };
  const credentials = JSON.parse(opened) as Credentials;
  if ('password' in credentials || credentials.expiresAt > Date.now() + EARLY_MS)
    return { ...mailbox, credentials };
  const { refreshToken } = credentials;
  const asked = { grant_type: 'refresh_token', refresh_token: refreshToken };
  const keys = await askForTokens(mailbox.provider, asked);
  if (!keys) throw new MailboxRefused();
  const renewed = { ...keys, refreshToken: keys.refreshToken ?? refreshToken };
  const kept = { credentials: await seal(JSON.stringify(renewed)) };
  await inFirm(account, tx =>
    tx.update(connectedAccounts).set(kept).where(eq(connectedAccounts.id, account.id)),
  );
  return { ...mailbox, credentials: renewed };
};

/** As the libraries for reading and for sending want it. */
export const loginOf = ({ address, credentials }: Mailbox) =>
  'password' in credentials
    ? { user: address, pass: credentials.password }
    : { user: address, accessToken: credentials.accessToken };
