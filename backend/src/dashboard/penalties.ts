import type { PenaltyBreakdownRow, PenaltyBreakdownSummary } from '@morvela/contract/dashboard';
import { and, asc, count, eq, isNotNull, lte, or, sql } from 'drizzle-orm';
import { inFirm, type Tx } from '../database/database.ts';
import { addDays, todayInIndia } from '../firms/today.ts';
import type { Member } from '../http/member.ts';
import { taskNumber } from '../tasks/taskRecords.ts';
import { tasks } from '../tasks/taskTable.ts';
import { isCovered } from './coveredTasks.ts';
import { findPenaltyRule, type PenaltyRule } from './penaltyRules.ts';

const HORIZON_DAYS = 7;

/** What late filings have cost so far, and what those of the coming days would cost if each came so many days late. */
export const readPenaltySummary = async (tx: Tx, member: Member): Promise<PenaltyBreakdownSummary> =>
  sumUp(await readLateFilings(tx, member));

/** The tasks behind it, those first that have been due for longest. */
export const listPenalties = (member: Member, { page, limit }: { page: number; limit: number }) =>
  inFirm(member, async tx => {
    const filings = await readLateFilings(tx, member);
    const offset = (page - 1) * limit;
    const rows = await readRows(tx, member, filings, offset, limit);
    const total = filings.reduce((sum, { howMany }) => sum + howMany, 0);
    const meta = { total, page, limit, hasMore: offset + limit < total, summary: sumUp(filings) };
    return { data: rows, meta };
  });

/** Many clients owe the same filing on the same day. Looked at once for all of them, thousands of tasks are quick to sum up. */
type LateFiling = {
  dueDay: string;
  title: string;
  howMany: number;
  clientIds: string[];
  rule: PenaltyRule;
  cost: Cost;
};

const readLateFilings = async (tx: Tx, member: Member): Promise<LateFiling[]> => {
  const today = todayInIndia();
  const { category, title, dueDay, clientId } = tasks;
  const groups = await tx
    .select({
      category,
      title,
      dueDay,
      howMany: count(),
      // Thousands of texts are read much faster than as many arrays.
      clientIds: sql<string | null>`string_agg(distinct ${clientId}::text, ' ')`,
    })
    .from(tasks)
    .where(and(isCovered(member), isNotNull(category), lte(dueDay, addDays(today, HORIZON_DAYS))))
    .groupBy(dueDay, title, category)
    .orderBy(...IN_ORDER);
  return groups.flatMap(group => {
    const { dueDay: day, title: name, howMany, clientIds } = group;
    const rule = findPenaltyRule(group);
    if (!rule || !day) return [];
    return {
      dueDay: day,
      title: name,
      howMany,
      clientIds: clientIds?.split(' ') ?? [],
      rule,
      cost: costOf(rule, day, today),
    };
  });
};

const IN_ORDER = [asc(tasks.dueDay), asc(tasks.title), asc(tasks.category)];

type Cost = Pick<PenaltyBreakdownRow, 'accrued' | 'projected' | 'daysOverdue'>;

const costOf = ({ fee }: PenaltyRule, dueDay: string, today: string): Cost => {
  const daysOverdue = Math.max(0, (Date.parse(today) - Date.parse(dueDay)) / 86_400_000);
  return daysOverdue > 0
    ? { daysOverdue, accrued: fee?.(daysOverdue) ?? 0, projected: 0 }
    : { daysOverdue, accrued: 0, projected: fee?.(HORIZON_DAYS) ?? 0 };
};

const sumUp = (filings: LateFiling[]): PenaltyBreakdownSummary => ({
  accrued: filings.reduce((sum, { cost, howMany }) => sum + cost.accrued * howMany, 0),
  projected: filings.reduce((sum, { cost, howMany }) => sum + cost.projected * howMany, 0),
  horizonDays: HORIZON_DAYS,
  clientsAtRisk: new Set(filings.flatMap(({ clientIds }) => clientIds)).size,
  unquantifiedTasks: filings.reduce((sum, { rule, howMany }) => (rule.fee ? sum : sum + howMany), 0),
});

/** Only the filings that a page shows are looked up task by task. */
const readRows = async (
  tx: Tx,
  member: Member,
  filings: LateFiling[],
  offset: number,
  limit: number,
): Promise<PenaltyBreakdownRow[]> => {
  const shown: LateFiling[] = [];
  let [passed, before] = [0, 0];
  for (const filing of filings) {
    if (passed + filing.howMany <= offset) before = passed + filing.howMany;
    else if (passed < offset + limit) shown.push(filing);
    passed += filing.howMany;
  }
  if (shown.length === 0) return [];
  const isShown = shown.map(({ dueDay, title, rule }) =>
    and(eq(tasks.dueDay, dueDay), eq(tasks.title, title), eq(tasks.category, rule.category)),
  );
  const rows = await tx
    .select()
    .from(tasks)
    .where(and(isCovered(member), or(...isShown)))
    .orderBy(...IN_ORDER, asc(tasks.number))
    .limit(limit)
    .offset(offset - before);
  return rows.flatMap(task => {
    const filing = shown.find(
      ({ dueDay, title, rule }) =>
        dueDay === task.dueDay && title === task.title && rule.category === task.category,
    );
    return filing ? toRow(task, filing) : [];
  });
};

const toRow = (task: typeof tasks.$inferSelect, { dueDay, rule, cost }: LateFiling): PenaltyBreakdownRow => ({
  taskId: task.id,
  taskNumber: taskNumber(task),
  title: task.title,
  clientName: task.clientName ?? undefined,
  ...cost,
  isQuantified: Boolean(rule.fee),
  dueDate: dueDay,
  source: 'RULE',
  reason: rule.reason,
  category: rule.fee ? 'Late fee' : 'Interest',
  proof: rule.law,
});
