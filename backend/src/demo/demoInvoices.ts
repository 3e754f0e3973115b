import { and, asc, eq, inArray, isNotNull } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';
import { addDays, todayInIndia } from '../firms/today.ts';
import { billTask } from '../invoices/createInvoiceFromTask.ts';
import { invoices } from '../invoices/invoiceTable.ts';
import { type Task, tasks } from '../tasks/taskTable.ts';
import type { Demo } from './demoData.ts';

const TERMS_DAYS = 15;
const PAID_AFTER_DAYS = 12;

/** Finished work was billed when it was done: the older bills are paid, the latest are still drafts. */
export const addDemoInvoices = async (tx: Tx, { sharma, banerjee }: Demo) => {
  for (const { firmId, userIds } of [sharma, banerjee]) {
    const finished = await tx
      .select()
      .from(tasks)
      .where(
        and(
          eq(tasks.firmId, firmId),
          inArray(tasks.status, ['COMPLETED', 'CLOSED']),
          eq(tasks.isChargeable, true),
          isNotNull(tasks.rateAmount),
          isNotNull(tasks.clientId),
        ),
      )
      .orderBy(asc(tasks.dueDay));
    for (const [index, task] of finished.entries()) {
      const userId = userIds.anjali ?? userIds.sourav ?? '';
      const { id } = await billTask(tx, { firmId, userId }, task);
      await tx
        .update(invoices)
        .set(storyOf(task, finished.length - index))
        .where(eq(invoices.id, id));
    }
  }
};

const storyOf = ({ dueDay }: Task, fromLast: number): Partial<typeof invoices.$inferInsert> => {
  const today = todayInIndia();
  const billedOn = dueDay && dueDay < today ? dueDay : today;
  const facts = { createdAt: new Date(billedOn), dueDay: addDays(billedOn, TERMS_DAYS) };
  if (fromLast <= 2) return facts;
  if (fromLast > 6) return { ...facts, status: 'PAID', paidAt: new Date(addDays(billedOn, PAID_AFTER_DAYS)) };
  return { ...facts, status: facts.dueDay < today ? 'OVERDUE' : 'SENT' };
};
