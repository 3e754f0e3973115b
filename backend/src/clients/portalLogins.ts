import type { ClientCredential } from '@morvela/contract/clients';
import { and, asc, eq, getTableColumns } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { findClient } from './clientAccess.ts';
import { clientCredentials } from './clientTable.ts';

/** The client's logins to the government portals, without their passwords. */
export const listPortalLogins = (member: Member, clientId: string): Promise<ClientCredential[]> =>
  inFirm(member, async tx => {
    await findClient(tx, member, clientId);
    const rows = await tx
      .select(shownColumns)
      .from(clientCredentials)
      .where(and(eq(clientCredentials.firmId, member.firmId), eq(clientCredentials.clientId, clientId)))
      .orderBy(asc(clientCredentials.portalType));
    return rows.map(toPortalLogin);
  });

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
