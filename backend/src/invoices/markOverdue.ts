import { and, eq, lt } from 'drizzle-orm';
import { acrossFirms } from '../database/database.ts';
import { todayInIndia } from '../firms/today.ts';
import { defineTimedWork } from '../jobs/jobs.ts';
import { invoices } from './invoiceTable.ts';

/** An invoice is overdue once its day is over. */
export const markOverdue = () =>
  acrossFirms(tx =>
    tx
      .update(invoices)
      .set({ status: 'OVERDUE' })
      .where(and(eq(invoices.status, 'SENT'), lt(invoices.dueDay, todayInIndia()))),
  );

export const markingOverdue = defineTimedWork('mark-overdue-invoices', '1 0 * * *', markOverdue);
