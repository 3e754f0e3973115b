import { Readable } from 'node:stream';
import type { ClientExportJob } from '@morvela/contract/clients';
import { and, eq, gt, inArray, or, type SQL } from 'drizzle-orm';
import { assetAddress, OPENED_AT_ONCE_SECONDS } from '../assets/assetAddress.ts';
import { findAsset } from '../assets/assetRecords.ts';
import { storeMadeFile } from '../assets/madeFiles.ts';
import { inFirm } from '../database/database.ts';
import { CSV_START, CSV_TYPE, csvLine } from '../files/csvLine.ts';
import { todayInIndia } from '../firms/today.ts';
import { can, type Member } from '../http/member.ts';
import { notFound } from '../http/refusals.ts';
import { unseal } from '../secrets/sealedText.ts';
import { defineJob, findJob, type JobRun, startJob } from '../jobs/jobs.ts';
import { members } from '../users/userTables.ts';
import { visibleClients } from './clientAccess.ts';
import { clients } from './clientTable.ts';

const ROWS_AT_ONCE = 1000;
const KEPT_MS = 24 * 3_600_000;

/** Whose clients are written: what somebody may see when they ask counts. */
type Reader = Pick<Member, 'firmId' | 'userId' | 'permissions'>;
type Row = typeof clients.$inferSelect & { assignee: string | null };

const COLUMNS: [heading: string, value: (client: Row) => string | number | null][] = [
  ['Client No.', client => client.clientNumber],
  ['Name', client => client.name],
  ['Type', client => (client.type === 'COMPANY' ? 'Company' : 'Individual')],
  ['Status', client => (client.isActive ? 'Active' : 'Inactive')],
  ['Group', client => client.groupName],
  ['PAN', client => client.pan],
  ['GSTIN', client => client.gstin],
  ['Email', client => client.email],
  ['Phone', client => client.phone],
  ['Contact Person', client => client.contactPerson],
  ['Assigned To', client => client.assignee],
  ['Active Tasks', client => client.activeTaskCount],
  ['Nearest Deadline', client => client.nearestDueDay],
  ['Address', client => client.address],
  ['City', client => client.city],
  ['State', client => client.state],
  ['PIN Code', client => client.pinCode],
  ['CIN / LLP No.', client => client.cinOrLlpNumber],
  ['External Code', client => client.externalCode],
];

/** Line by line, by name, so that a register of any size fits into memory. */
async function* csvOf(reader: Reader, isChosen?: SQL) {
  yield CSV_START + csvLine(COLUMNS.map(([heading]) => heading));
  for (let last: Row | undefined; ;) {
    const rows: Row[] = await readRows(reader, isChosen, last);
    for (const row of rows) {
      const gstin = row.gstin && (await unseal(row.gstin));
      yield csvLine(COLUMNS.map(([, value]) => value({ ...row, gstin })));
    }
    last = rows.at(-1);
    if (rows.length < ROWS_AT_ONCE) return;
  }
}

const readRows = (reader: Reader, isChosen: SQL | undefined, last: Row | undefined) =>
  inFirm(reader, async tx => {
    const found = await tx
      .select({ client: clients, assignee: members.name })
      .from(clients)
      .leftJoin(
        members,
        and(eq(members.firmId, clients.firmId), eq(members.userId, clients.assignedToUserId)),
      )
      .where(
        and(
          eq(clients.firmId, reader.firmId),
          visibleClients(reader),
          isChosen,
          last && or(gt(clients.name, last.name), and(eq(clients.name, last.name), gt(clients.id, last.id))),
        ),
      )
      .orderBy(clients.name, clients.id)
      .limit(ROWS_AT_ONCE);
    return found.map(({ client, assignee }) => Object.assign(client, { assignee }));
  });

/** A few chosen clients, at once. */
export const exportChosenClients = (member: Member, clientIds: string[]) => ({
  type: CSV_TYPE,
  bytes: Readable.from(csvOf(member, inArray(clients.id, clientIds))),
});

type Progress = { fileId: string; fileName: string } | { fileId: null };

export const exportClients = defineJob(
  'export-clients',
  async (run: JobRun<Progress>, { userId, seesAll }: { userId: string; seesAll: boolean }) => {
    const reader = { firmId: run.firmId, userId, permissions: seesAll ? ['clients:view.all'] : [] };
    const [first] = await readRows(reader, undefined, undefined);
    const file = first && {
      fileName: `clients_export_${todayInIndia()}.csv`,
      mimeType: CSV_TYPE,
      bytes: Readable.from(csvOf(reader)),
      forUserId: userId,
      expiresAt: new Date(Date.now() + KEPT_MS),
    };
    const stored = file && (await storeMadeFile(run, file));
    await inFirm(run, tx =>
      run.save(tx, stored ? { fileId: stored.id, fileName: stored.fileName } : { fileId: null }),
    );
  },
);

export const startExport = async (member: Member) => ({
  jobId: await inFirm(member, tx =>
    startJob(tx, member, exportClients, {
      userId: member.userId,
      seesAll: can(member, 'clients:view.all'),
    }),
  ),
});

const STATUS = {
  WAITING: 'PENDING',
  RUNNING: 'PROCESSING',
  DONE: 'COMPLETED',
  FAILED: 'FAILED',
} as const;

export const findExport = (member: Member, jobId: string): Promise<ClientExportJob> =>
  inFirm(member, async tx => {
    const job = await findJob(tx, member, exportClients, jobId);
    if (!job) throw notFound('This export is no longer known');
    const { status, progress } = job;
    // Whoever asked for it may see clients that a colleague may not.
    const file = progress?.fileId ? await findAsset(tx, member, progress.fileId) : null;
    return {
      status: STATUS[status],
      ...(file && { downloadUrl: assetAddress(member, file, OPENED_AT_ONCE_SECONDS) }),
    };
  });
