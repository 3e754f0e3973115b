import type { NoticeSyncRun, TaxPortal } from '@morvela/contract/clients';
import { and, desc, eq, sql } from 'drizzle-orm';
import { causeOf } from '../database/causeOf.ts';
import { inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { conflict } from '../http/refusals.ts';
import { unseal } from '../secrets/sealedText.ts';
import { defineJob, type JobRun, startJobs } from '../jobs/jobs.ts';
import { findClient } from './clientAccess.ts';
import { clientNotices, clientNoticeSyncs } from './clientNoticeTable.ts';
import { clientCredentials, clients } from './clientTable.ts';
import { PortalFailure, type PortalNotice } from './portals/portals.ts';
import { portalsOf } from './portals/portalsOf.ts';
import { countPortalVisit } from './portals/portalVisits.ts';

const SHOWN_RUNS = 20;

/** Looks for new notices at the portals that the client has logins for. */
export const queueNoticeSync = (member: Member, clientId: string, portal: TaxPortal | 'ALL') =>
  inFirm(member, async tx => {
    await findClient(tx, member, clientId);
    const { firmId } = member;
    const logins = await tx
      .select({ portalType: clientCredentials.portalType })
      .from(clientCredentials)
      .where(
        and(
          eq(clientCredentials.firmId, member.firmId),
          eq(clientCredentials.clientId, clientId),
          portal === 'ALL' ? undefined : eq(clientCredentials.portalType, portal),
        ),
      );
    if (logins.length === 0) throw conflict('Add a portal login of this client first');
    await countPortalVisit(clientId);
    const syncs = await tx
      .insert(clientNoticeSyncs)
      .values(logins.map(({ portalType }) => ({ firmId, clientId, portalType })))
      .returning({ syncId: clientNoticeSyncs.id });
    await startJobs(tx, member, syncNotices, syncs);
    return { status: 'queued' as const };
  });

export const syncNotices = defineJob(
  'sync-client-notices',
  async (run: JobRun, { syncId }: { syncId: string }) => {
    const isSync = and(eq(clientNoticeSyncs.firmId, run.firmId), eq(clientNoticeSyncs.id, syncId));
    const found = await inFirm(run, async tx => {
      const [sync] = await tx.select().from(clientNoticeSyncs).where(isSync);
      if (!sync || sync.completedAt) return null;
      const [login] = await tx
        .select({
          username: clientCredentials.username,
          password: clientCredentials.password,
          pan: clients.pan,
        })
        .from(clientCredentials)
        .innerJoin(clients, eq(clients.id, clientCredentials.clientId))
        .where(
          and(
            eq(clientCredentials.firmId, run.firmId),
            eq(clientCredentials.clientId, sync.clientId),
            eq(clientCredentials.portalType, sync.portalType),
          ),
        );
      return login && { sync, login };
    });
    if (!found) return;
    const { sync, login } = found;
    const password = (await unseal(login.password)) ?? '';
    const asked = { ...login, password, portalType: sync.portalType };
    const outcome = await portalsOf(run)
      .then(portals => portals.readNotices(asked, run.signal))
      .then(notices => ({ notices, status: 'success' as const, message: null }))
      .catch((error: unknown) => {
        run.signal.throwIfAborted();
        return { notices: [], ...toOutcome(error) };
      });
    const { notices, ...rest } = outcome;
    await inFirm(run, async tx => {
      const added =
        notices.length > 0
          ? await tx
              .insert(clientNotices)
              .values(notices.map(toRow))
              .onConflictDoNothing()
              .returning({ id: clientNotices.id })
          : [];
      await tx
        .update(clientNoticeSyncs)
        .set({ ...rest, noticesFound: notices.length, noticesNew: added.length, completedAt: sql`now()` })
        .where(isSync);
    });

    function toRow(notice: PortalNotice) {
      return { ...notice, firmId: run.firmId, clientId: sync.clientId, portalType: sync.portalType };
    }
  },
  { atOnce: 10 },
);

const toOutcome = (error: unknown) => {
  if (!(error instanceof PortalFailure)) console.error('Notices could not be read:', causeOf(error));
  const { code, message } =
    error instanceof PortalFailure
      ? error
      : { code: 'INTERNAL_ERROR', message: 'Something went wrong while the portal was read.' };
  return { status: STATUS_OF[code] ?? 'error', message };
};

const STATUS_OF: Partial<Record<string, NonNullable<NoticeSyncRun['status']>>> = {
  LOGIN_FAILED: 'auth_failed',
  USER_ID_NOT_FOUND: 'auth_failed',
  ACCOUNT_LOCKED: 'auth_failed',
  LOGIN_UNCONFIRMED: 'auth_failed',
  MFA_REQUIRED: 'mfa_required',
  PORTAL_BLOCKED: 'captcha_required',
};

/** The latest first. */
export const listNoticeSyncs = (member: Member, clientId: string): Promise<NoticeSyncRun[]> =>
  inFirm(member, async tx => {
    await findClient(tx, member, clientId);
    const rows = await tx
      .select()
      .from(clientNoticeSyncs)
      .where(and(eq(clientNoticeSyncs.firmId, member.firmId), eq(clientNoticeSyncs.clientId, clientId)))
      .orderBy(desc(clientNoticeSyncs.startedAt))
      .limit(SHOWN_RUNS);
    return rows.map(row => ({
      portal_type: row.portalType,
      status: row.status ?? undefined,
      message: row.message ?? undefined,
      started_at: row.startedAt.toISOString(),
      completed_at: row.completedAt?.toISOString(),
      notices_found: row.noticesFound,
      notices_new: row.noticesNew,
    }));
  });
