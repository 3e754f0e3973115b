import { eq, inArray } from 'drizzle-orm';
import { acrossFirms, inFirm, type Tx } from '../../database/database.ts';
import { conflict } from '../../http/refusals.ts';
import { unseal } from '../../secrets/sealedText.ts';
import { connectedAccounts } from '../inboxTables.ts';
import { WhatsAppFailure } from './cloudInterface.ts';
import { whatsAppNumbers } from './whatsAppTable.ts';

export type ConnectedNumber = { firmId: string; accountId: string; phoneNumberId: string; label: string };

/** A conversation outlasts the connection, after which WhatsApp may know the firm's number by another id. */
export const threadIdOf = (label: string, contact: string) => `${label.replaceAll(/\D/g, '')}:${contact}`;

/** Whose number it is that WhatsApp tells of. Null once it is disconnected. */
export const findNumber = (phoneNumberId: string): Promise<ConnectedNumber | null> =>
  acrossFirms(async tx => {
    const [number] = await tx
      .select({
        firmId: whatsAppNumbers.firmId,
        accountId: whatsAppNumbers.accountId,
        phoneNumberId: whatsAppNumbers.phoneNumberId,
        label: connectedAccounts.label,
      })
      .from(whatsAppNumbers)
      .innerJoin(connectedAccounts, eq(connectedAccounts.id, whatsAppNumbers.accountId))
      .where(eq(whatsAppNumbers.phoneNumberId, phoneNumberId));
    return number ?? null;
  });

const NOT_CONNECTED =
  'WhatsApp no longer lets Morvela use this number. Please connect it again in the settings, under Integrations.';

/** Does something in the name of a number. Once WhatsApp refuses its token, the list of accounts says so. */
export const asNumber = async <Result>(
  firm: { firmId: string },
  accountId: string,
  act: (number: { phoneNumberId: string; token: string }) => Promise<Result>,
): Promise<Result> => {
  const [number] = await inFirm(firm, tx =>
    tx.select().from(whatsAppNumbers).where(eq(whatsAppNumbers.accountId, accountId)),
  );
  const token = number && (await unseal(number.token));
  if (!token) throw conflict(NOT_CONNECTED);
  try {
    return await act({ phoneNumberId: number.phoneNumberId, token });
  } catch (error) {
    if (!(error instanceof WhatsAppFailure) || !TOKEN_REFUSED.has(error.code)) throw error;
    await inFirm(firm, tx => setTroubled(tx, accountId));
    throw conflict(NOT_CONNECTED);
  }
};

/** The token has ended, or what it was good for. */
const TOKEN_REFUSED = new Set([10, 190, 200]);

const setTroubled = (tx: Tx, ...accountIds: string[]) =>
  tx.update(connectedAccounts).set({ status: 'expired' }).where(inArray(connectedAccounts.id, accountIds));

/** For all numbers of an account at WhatsApp that is closed to us. */
export const setAccountTroubled = (wabaId: string) =>
  acrossFirms(async tx => {
    const numbers = await tx
      .select({ accountId: whatsAppNumbers.accountId })
      .from(whatsAppNumbers)
      .where(eq(whatsAppNumbers.businessAccountId, wabaId));
    await setTroubled(tx, ...numbers.map(({ accountId }) => accountId));
  });
