import type {
  ClientNotice,
  ClientNoticeItem,
  ClientNoticeMeta,
  clientNoticesQuery,
} from '@morvela/contract/clients';
import { and, count, desc, eq, gte, lte, type SQL, sql } from 'drizzle-orm';
import type { z } from 'zod';
import { inFirm, type Tx } from '../database/database.ts';
import { withoutNulls } from '../database/withoutNulls.ts';
import { addDays, todayInIndia } from '../firms/today.ts';
import type { Member } from '../http/member.ts';
import { findClient } from './clientAccess.ts';
import { clientNotices } from './clientNoticeTable.ts';

const RECENT_DAYS = 3;
const NEWEST = 5;

/** Without days: what came in the last days, or else the few newest. */
export const listNotices = (
  member: Member,
  clientId: string,
  query: z.output<typeof clientNoticesQuery>,
): Promise<{ data: ClientNoticeItem[]; meta: ClientNoticeMeta }> =>
  inFirm(member, async tx => {
    await findClient(tx, member, clientId);
    const { portalType, dateFrom, dateTo, page, limit, grouped = true } = query;
    const ofClient = and(
      eq(clientNotices.firmId, member.firmId),
      eq(clientNotices.clientId, clientId),
      portalType && eq(clientNotices.portalType, portalType),
    );
    const isRecent = gte(clientNotices.issuedOn, addDays(todayInIndia(), -RECENT_DAYS));
    const isInTime = dateFrom || dateTo ? isBetween(dateFrom, dateTo) : isRecent;
    const found = await readPage(tx, and(ofClient, isInTime), page, limit);
    const hasNothingNew = found.meta.total === 0 && !dateFrom && !dateTo;
    const { rows, meta } = hasNothingNew ? await readNewest(tx, ofClient, limit) : found;
    const notices = rows.map(toNotice);
    return { data: grouped ? inProceedings(notices) : notices, meta };
  });

const isBetween = (from: string | undefined, to: string | undefined) =>
  and(from ? gte(clientNotices.issuedOn, from) : undefined, to ? lte(clientNotices.issuedOn, to) : undefined);

const select = (tx: Tx, where: SQL | undefined) =>
  tx
    .select()
    .from(clientNotices)
    .where(where)
    .orderBy(sql`${clientNotices.issuedOn} desc nulls last`, desc(clientNotices.id));

const readPage = async (tx: Tx, where: SQL | undefined, page: number, limit: number) => {
  const [[counted], rows] = await Promise.all([
    tx.select({ total: count() }).from(clientNotices).where(where),
    select(tx, where)
      .limit(limit)
      .offset((page - 1) * limit),
  ]);
  const total = counted?.total ?? 0;
  return { rows, meta: { total, hasNextPage: page * limit < total } };
};

const readNewest = async (tx: Tx, where: SQL | undefined, limit: number) => {
  const rows = await select(tx, where).limit(Math.min(NEWEST, limit));
  return { rows, meta: { total: rows.length, hasNextPage: false } };
};

const toNotice = (row: typeof clientNotices.$inferSelect): ClientNotice => {
  const { firmId: _firm, clientId: _client, createdAt: _created, ...notice } = row;
  return withoutNulls(notice);
};

/** Notices of one case or proceeding stand together, where the newest of them stands. */
const inProceedings = (notices: ClientNotice[]): ClientNoticeItem[] => {
  const proceedings = Map.groupBy(notices, ({ id, portalType, proceedingName }) =>
    proceedingName ? `${portalType} ${proceedingName}` : id,
  );
  return [...proceedings.values()].flatMap(members => {
    const [first] = members;
    if (!first?.proceedingName) return members;
    const { id, portalType, proceedingName, authority, assessmentYear, financialYear } = first;
    return { id, portalType, proceedingName, authority, assessmentYear, financialYear, notices: members };
  });
};
