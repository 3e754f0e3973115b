import type { ClientCredential, SaveClientCredentialBody } from '@morvela/contract/clients';
import { and, asc, eq, getTableColumns } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { badRequest, conflict, notFound } from '../http/refusals.ts';
import { seal, unseal } from '../secrets/sealedText.ts';
import { findClient } from './clientAccess.ts';
import { clientCredentialReveals, clientCredentials } from './clientTable.ts';

/** The client's logins to the government portals, without their passwords. */
export const listPortalLogins = (member: Member, clientId: string): Promise<ClientCredential[]> =>
  inFirm(member, async tx => {
    await findClient(tx, member, clientId);
    const rows = await tx
      .select(shownColumns)
      .from(clientCredentials)
      .where(ofClient(member, clientId))
      .orderBy(asc(clientCredentials.portalType));
    return rows.map(toPortalLogin);
  });

/** A new login, or another user id or password for the one that is there. */
export const savePortalLogin = async (member: Member, clientId: string, login: SaveClientCredentialBody) => {
  const { portalType, username } = login;
  const password = login.password && (await seal(login.password));
  await inFirm(member, async tx => {
    await findClient(tx, member, clientId);
    const changes = { username, ...(password && { password, lastRotatedAt: new Date() }) };
    const changed = await tx
      .update(clientCredentials)
      .set(changes)
      .where(and(ofClient(member, clientId), eq(clientCredentials.portalType, portalType)))
      .returning({ id: clientCredentials.id });
    if (changed.length > 0) return;
    if (!password) throw badRequest('Enter the password of this login');
    await tx
      .insert(clientCredentials)
      .values({ firmId: member.firmId, clientId, portalType, username, password })
      // Somebody else added it at the same moment: the later one counts.
      .onConflictDoUpdate({
        target: [clientCredentials.firmId, clientCredentials.clientId, clientCredentials.portalType],
        set: changes,
      });
  });
};

/** One password, for this once. Who asked for it stays on record. */
export const revealPortalPassword = async (member: Member, clientId: string, credentialId: string) => {
  const sealed = await inFirm(member, async tx => {
    await findClient(tx, member, clientId);
    const [login] = await tx
      .select()
      .from(clientCredentials)
      .where(and(ofClient(member, clientId), eq(clientCredentials.id, credentialId)));
    if (!login) throw notFound('This login is no longer there');
    const { firmId, portalType, username } = login;
    await tx
      .insert(clientCredentialReveals)
      .values({ firmId, clientId, portalType, username, userId: member.userId });
    return login.password;
  });
  const password = await unseal(sealed);
  if (password === null) throw conflict('This password cannot be read any more. Please enter it again.');
  return { password };
};

const ofClient = ({ firmId }: Member, clientId: string) =>
  and(eq(clientCredentials.firmId, firmId), eq(clientCredentials.clientId, clientId));

const {
  password: _secret,
  firmId: _firm,
  clientId: _client,
  ...shownColumns
} = getTableColumns(clientCredentials);

type Row = Omit<typeof clientCredentials.$inferSelect, 'password' | 'firmId' | 'clientId'>;

const toPortalLogin = ({ lastRotatedAt, createdAt, ...login }: Row): ClientCredential => ({
  ...login,
  lastRotatedAt: lastRotatedAt?.toISOString(),
  createdAt: createdAt.toISOString(),
});
