import type { CreateInvoiceBody, Invoice } from '@morvela/contract/invoices';
import { findClient } from '../clients/clientAccess.ts';
import { inFirm } from '../database/database.ts';
import { addDays, todayInIndia } from '../firms/today.ts';
import type { Member } from '../http/member.ts';
import { onceForRepeats } from '../http/repeats.ts';
import { readFirmSettings } from '../settings/firmSettings.ts';
import { insertInvoice } from './insertInvoice.ts';
import { isInvoice, toInvoice } from './invoiceRecords.ts';
import { refuseDueBefore, refuseSending } from './invoiceRules.ts';
import { invoices } from './invoiceTable.ts';
import { startPrinting } from './pdf/invoicePdf.ts';

const create = async (
  member: Member,
  { clientId, dueDate, notes, ...body }: CreateInvoiceBody,
): Promise<Invoice> => {
  const today = todayInIndia();
  const isSent = body.status === 'SENT';
  if (isSent) refuseSending(member);
  if (dueDate) refuseDueBefore(today, dueDate);
  return inFirm(member, async tx => {
    const { firmId, userId } = member;
    const client = await findClient(tx, member, clientId);
    const { dueDays } = await readFirmSettings(tx, firmId);
    const invoice = await insertInvoice(tx, {
      ...body,
      firmId,
      clientId,
      clientName: client.name,
      dueDay: dueDate ?? addDays(today, dueDays),
      notes: notes || null,
      sentAt: isSent ? new Date() : null,
      createdByUserId: userId,
    });
    if (isSent) await startPrinting(tx, member, invoice);
    return toInvoice(invoice);
  });
};

const createOnce = onceForRepeats('create-invoice', create);

export const createInvoice = async (member: Member, body: CreateInvoiceBody) => {
  const invoice = await createOnce(member, body);
  // Whoever deletes a draft and writes the same again at once wants a new one.
  const [kept] = await inFirm(member, tx =>
    tx.select({ id: invoices.id }).from(invoices).where(isInvoice(member, invoice.id)),
  );
  return kept ? invoice : create(member, body);
};
