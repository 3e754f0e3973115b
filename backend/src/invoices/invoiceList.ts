import type { invoiceListQuery } from '@morvela/contract/invoices';
import { and, count, desc, eq, ilike, or } from 'drizzle-orm';
import type { z } from 'zod';
import { findClient } from '../clients/clientAccess.ts';
import { inFirm } from '../database/database.ts';
import { anywhere } from '../database/holdsWords.ts';
import { lastPageOf } from '../database/lastPageOf.ts';
import type { Member } from '../http/member.ts';
import { toInvoice } from './invoiceRecords.ts';
import { invoices } from './invoiceTable.ts';

type Asked = z.output<typeof invoiceListQuery>;

/** The firm's invoices, the newest first. After the last page was emptied, the one before it answers. */
export const listInvoices = (member: Member, { page, limit, ...filter }: Asked) =>
  inFirm(member, async tx => {
    if (filter.clientId) await findClient(tx, member, filter.clientId);
    const where = matching(member, filter);
    const [counted] = await tx.select({ total: count() }).from(invoices).where(where);
    const total = counted?.total ?? 0;
    const lastPage = lastPageOf(total, limit);
    const shownPage = Math.min(page, lastPage);
    const rows = await tx
      .select()
      .from(invoices)
      .where(where)
      .orderBy(desc(invoices.createdAt), desc(invoices.id))
      .limit(limit)
      .offset((shownPage - 1) * limit);
    return { data: rows.map(toInvoice), meta: { total, page: shownPage, limit, lastPage } };
  });

const matching = ({ firmId }: Member, { clientId, status, source, search }: Omit<Asked, 'page' | 'limit'>) =>
  and(
    eq(invoices.firmId, firmId),
    clientId ? eq(invoices.clientId, clientId) : undefined,
    status ? eq(invoices.status, status) : undefined,
    source ? eq(invoices.source, source) : undefined,
    search
      ? or(ilike(invoices.invoiceNumber, anywhere(search)), ilike(invoices.clientName, anywhere(search)))
      : undefined,
  );
