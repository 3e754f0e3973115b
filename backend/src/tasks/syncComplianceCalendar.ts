import type { CalendarSyncSummary } from '@morvela/contract/tasks';
import { and, eq, like } from 'drizzle-orm';
import { clients } from '../clients/clientTable.ts';
import { afterCommit, inFirm, type Tx } from '../database/database.ts';
import { takeTurn } from '../database/takeTurn.ts';
import { addDays, todayInIndia, toWrittenDay } from '../firms/today.ts';
import { everybody, publish } from '../realtime/publish.ts';
import type { Member } from '../http/member.ts';
import { members } from '../users/userTables.ts';
import { type Deadline, deadlinesOf } from './complianceCalendar.ts';
import { insertTasks, type NewTask } from './taskChanges.ts';
import { tasks } from './taskTable.ts';

const DAYS_AHEAD = 30;
const URGENT_DAYS = 3;

export const syncComplianceCalendar = (
  member: Member,
): Promise<{ data: CalendarSyncSummary; message: string }> =>
  inFirm(member, async tx => {
    const { created, hasCalendar } = await makeCalendarTasks(tx, member.firmId, DAYS_AHEAD);
    // One frame without an id makes the screens fetch every task list anew.
    if (created > 0)
      afterCommit(tx, () => publish(member.firmId, everybody, { type: 'task-updated', data: {} }));
    return {
      data: { no_calendar: !hasCalendar, errors: 0, tasks_created: created },
      message: messageFor(hasCalendar, created),
    };
  });

/** Makes a task for every filing that the firm's clients owe in the coming days and that has none yet. */
export const makeCalendarTasks = async (tx: Tx, firmId: string, daysAhead: number) => {
  await takeTurn(tx, firmId, 'calendar');
  const [taxpayers, known] = await Promise.all([findTaxpayers(tx, firmId), findKnownKeys(tx, firmId)]);
  const today = todayInIndia();
  const rows = taxpayers
    .flatMap(client =>
      deadlinesOf(client, today, addDays(today, daysAhead)).map(deadline => toTask(client, deadline, today)),
    )
    .filter(({ sourceKey }) => !known.has(sourceKey));
  if (rows.length > 0) await insertTasks(tx, firmId, rows);
  const hasCalendar = taxpayers.some(
    client => client.isGstRegistered || client.hasPan || client.cinOrLlpNumber,
  );
  return { created: rows.length, hasCalendar };
};

const messageFor = (hasCalendar: boolean, created: number) => {
  if (!hasCalendar) return 'No active client has a GSTIN or PAN yet, so there are no deadlines to sync.';
  if (created === 0) return 'Already synced — all upcoming deadlines are up to date.';
  return `Synced ${created} new compliance ${created === 1 ? 'task' : 'tasks'}.`;
};

const findTaxpayers = async (tx: Tx, firmId: string) => {
  const rows = await tx
    .select({ client: clients, responsible: members })
    .from(clients)
    .leftJoin(
      members,
      and(
        eq(members.firmId, clients.firmId),
        eq(members.userId, clients.assignedToUserId),
        eq(members.status, 'ACTIVE'),
      ),
    )
    .where(and(eq(clients.firmId, firmId), eq(clients.isActive, true)));
  return rows.map(({ client, responsible }) => ({
    id: client.id,
    name: client.name,
    type: client.type,
    isGstRegistered: Boolean(client.gstin ?? client.gstRegistrationDate),
    hasPan: Boolean(client.pan),
    cinOrLlpNumber: client.cinOrLlpNumber,
    responsible,
  }));
};

const findKnownKeys = async (tx: Tx, firmId: string) => {
  const rows = await tx
    .select({ key: tasks.sourceKey })
    .from(tasks)
    .where(and(eq(tasks.firmId, firmId), like(tasks.sourceKey, 'calendar:%')));
  return new Set(rows.map(({ key }) => key));
};

const toTask = (
  client: Awaited<ReturnType<typeof findTaxpayers>>[number],
  { form, category, period, financialYear, dueDay }: Deadline,
  today: string,
) =>
  ({
    title: `${form} — ${period}`,
    description: `${form} of ${client.name} for ${period}.`,
    category,
    financialYear,
    priority: dueDay <= addDays(today, URGENT_DAYS) ? 'HIGH' : 'MEDIUM',
    dueDay,
    clientId: client.id,
    clientName: client.name,
    assignedToUserId: client.responsible?.userId,
    reportedToUserId: client.responsible?.reportsToUserId,
    source: 'CALENDAR',
    sourceKey: `calendar:${client.id}:${form}:${period}`,
    sourceRef: {
      kind: 'CALENDAR',
      assignmentReason: client.responsible
        ? `${client.responsible.name} is responsible for this client.`
        : undefined,
      fields: [
        { label: 'Filing', value: form },
        { label: 'Period', value: period },
        { label: 'Due date', value: toWrittenDay(dueDay) },
        { label: 'Client', value: client.name },
      ],
    },
    isAiGenerated: true,
  }) satisfies NewTask;
