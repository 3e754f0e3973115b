import type { CreateInvoiceBody, Invoice } from '@morvela/contract/invoices';
import { and, eq } from 'drizzle-orm';
import { findClient } from '../clients/clientAccess.ts';
import { inFirm, type Tx } from '../database/database.ts';
import { takeTurn } from '../database/takeTurn.ts';
import { addDays, todayInIndia } from '../firms/today.ts';
import type { Member } from '../http/member.ts';
import { conflict } from '../http/refusals.ts';
import { readFirmSettings } from '../settings/firmSettings.ts';
import { changeRow } from './changeInvoice.ts';
import { insertInvoice, sumsOf } from './insertInvoice.ts';
import { isAsWritten, toInvoice } from './invoiceRecords.ts';
import { refuseDueBefore, refuseSending } from './invoiceRules.ts';
import { invoices } from './invoiceTable.ts';
import { startPrinting } from './pdf/invoicePdf.ts';

export const createInvoice = async (
  member: Member,
  { clientId, items, taxRate, dueDate, notes, status, requestId }: CreateInvoiceBody,
): Promise<Invoice> => {
  const today = todayInIndia();
  const isSent = status === 'SENT';
  if (isSent) refuseSending(member);
  if (dueDate) refuseDueBefore(today, dueDate);
  return inFirm(member, async tx => {
    const { firmId, userId } = member;
    const client = await findClient(tx, member, clientId);
    const { dueDays } = await readFirmSettings(tx, firmId);
    const written = {
      clientId,
      clientName: client.name,
      items,
      taxRate,
      dueDay: dueDate ?? addDays(today, dueDays),
      notes: notes || null,
      status,
    };
    const earlier = requestId && (await findEarlier(tx, member, requestId));
    if (earlier && isAsWritten(earlier, written)) return toInvoice(earlier);
    if (earlier && earlier.status !== 'DRAFT')
      throw conflict(`This invoice has been sent already, as ${earlier.invoiceNumber}.`);

    const sentAt = isSent ? new Date() : null;
    const invoice = earlier
      ? await changeRow(tx, earlier, { ...written, ...sumsOf(items, taxRate), sentAt })
      : await insertInvoice(tx, { ...written, firmId, sentAt, createdByUserId: userId, requestId });
    if (isSent) await startPrinting(tx, member, invoice);
    return toInvoice(invoice);
  });
};

/** What an earlier try saved whose answer never arrived. Two quick clicks come here one after the other. */
const findEarlier = async (tx: Tx, { firmId, userId }: Member, requestId: string) => {
  await takeTurn(tx, firmId, `invoice:${requestId}`);
  const [earlier] = await tx
    .select()
    .from(invoices)
    .where(
      and(
        eq(invoices.firmId, firmId),
        eq(invoices.createdByUserId, userId),
        eq(invoices.requestId, requestId),
      ),
    )
    .for('update');
  return earlier;
};
