import type { CreateInvoiceBody, Invoice } from '@morvela/contract/invoices';
import { findClient } from '../clients/clientAccess.ts';
import { inFirm } from '../database/database.ts';
import { addDays, todayInIndia } from '../firms/today.ts';
import type { Member } from '../http/member.ts';
import { onceForRepeats } from '../http/repeats.ts';
import { readFirmSettings } from '../settings/firmSettings.ts';
import { insertInvoice } from './insertInvoice.ts';
import { toInvoice } from './invoiceRecords.ts';
import { refuseDueBefore, refuseSending } from './invoiceRules.ts';
import { startPrinting } from './pdf/invoicePdf.ts';

export const createInvoice = onceForRepeats(
  'create-invoice',
  async (member: Member, { clientId, dueDate, notes, ...body }: CreateInvoiceBody): Promise<Invoice> => {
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
  },
);
