import type { DashboardHighPriorityRow, DashboardStats, DashboardTeamRow } from '@morvela/contract/dashboard';
import { managesFirm } from '@morvela/contract/permissions';
import type { TaskPriority } from '@morvela/contract/tasks';
import { and, asc, count, eq, exists, lte, ne, notInArray, or, sql } from 'drizzle-orm';
import { clients } from '../clients/clientTable.ts';
import { inFirm, type Tx } from '../database/database.ts';
import { addDays, todayInIndia } from '../firms/today.ts';
import { can, canAny, type Member } from '../http/member.ts';
import { VIEW_RIGHTS } from '../tasks/taskRights.ts';
import { isOpenTask, tasks } from '../tasks/taskTable.ts';
import { PARTNERS } from '../users/roles.ts';
import { members, roles } from '../users/userTables.ts';
import { isCovered } from './coveredTasks.ts';
import { readPenaltySummary } from './penalties.ts';

const MOST_ROWS = 10;
const SOON_DAYS = 2;

export const getDashboardStats = (member: Member): Promise<DashboardStats> =>
  inFirm(member, async tx => {
    const [priorities, [known], highPriorityTasks, teamBandwidth, penalty] = await Promise.all([
      countByPriority(tx, member),
      countClients(tx, member),
      seesTasks(member) ? readPressingTasks(tx, member) : undefined,
      seesTeam(member) ? readTeam(tx, member) : undefined,
      can(member, 'dashboard:finance:view') ? readPenaltySummary(tx, member) : undefined,
    ]);
    const openTasksByPriority: Record<TaskPriority, number> = { CRITICAL: 0, HIGH: 0, MEDIUM: 0, LOW: 0 };
    for (const { priority, open } of priorities) openTasksByPriority[priority] = open;
    return {
      openTasks: priorities.reduce((sum, { open }) => sum + open, 0),
      overdueTasks: priorities.reduce((sum, { overdue }) => sum + overdue, 0),
      criticalTasks: openTasksByPriority.CRITICAL,
      openTasksByPriority,
      clientsWithOpenTasks: known?.withOpenTasks ?? 0,
      activeClients: known?.active ?? 0,
      totalClients: known?.total ?? 0,
      highPriorityTasks,
      teamBandwidth,
      penalty,
    };
  });

const countByPriority = (tx: Tx, member: Member) =>
  tx
    .select({
      priority: tasks.priority,
      open: count(),
      overdue: sql<number>`count(*) filter (where ${tasks.dueDay} < ${todayInIndia()})::int`,
    })
    .from(tasks)
    .where(isCovered(member))
    .groupBy(tasks.priority);

const countClients = (tx: Tx, member: Member) => {
  const hasOpenTask = exists(
    tx
      .select({ id: tasks.id })
      .from(tasks)
      .where(and(isOpenTask(member), eq(tasks.clientId, clients.id))),
  );
  return tx
    .select({
      total: count(),
      active: sql<number>`count(*) filter (where ${clients.isActive})::int`,
      withOpenTasks: sql<number>`count(*) filter (where ${hasOpenTask})::int`,
    })
    .from(clients)
    .where(eq(clients.firmId, member.firmId));
};

/** Without any of these somebody gets the counts alone, which hold no names. */
const seesTasks = (member: Member) => canAny(member, ['dashboard:tasks:view', ...VIEW_RIGHTS]);

/** The most important first. Those of low priority count only when they are due. */
const readPressingTasks = async (tx: Tx, member: Member): Promise<DashboardHighPriorityRow[]> => {
  const rows = await tx
    .select({ task: tasks, assigneeName: members.name })
    .from(tasks)
    .leftJoin(members, and(eq(members.firmId, tasks.firmId), eq(members.userId, tasks.assignedToUserId)))
    .where(
      and(
        isCovered(member),
        or(ne(tasks.priority, 'LOW'), lte(tasks.dueDay, addDays(todayInIndia(), SOON_DAYS))),
      ),
    )
    .orderBy(asc(tasks.priority), asc(tasks.dueDay), asc(tasks.number))
    .limit(MOST_ROWS);
  return rows.map(({ task, assigneeName }) => ({
    id: task.id,
    title: task.title,
    priority: task.priority,
    dueDate: task.dueDay,
    assignedTo: assigneeName,
  }));
};

const seesTeam = (member: Member) =>
  can(member, 'dashboard:team:view') && (can(member, 'tasks:view.all') || managesFirm(member));

/** Whoever has room for more comes first. */
const readTeam = (tx: Tx, member: Member): Promise<DashboardTeamRow[]> => {
  const loads = tx
    .select({ userId: tasks.assignedToUserId, open: count().as('open') })
    .from(tasks)
    .where(isOpenTask(member))
    .groupBy(tasks.assignedToUserId)
    .as('loads');
  const tasksAssigned = sql<number>`coalesce(${loads.open}, 0)::int`;
  return tx
    .select({ userId: members.userId, name: members.name, tasksAssigned })
    .from(members)
    .innerJoin(roles, eq(roles.id, members.roleId))
    .leftJoin(loads, eq(loads.userId, members.userId))
    .where(
      and(eq(members.firmId, member.firmId), eq(members.status, 'ACTIVE'), notInArray(roles.code, PARTNERS)),
    )
    .orderBy(asc(tasksAssigned), asc(members.name))
    .limit(MOST_ROWS);
};
