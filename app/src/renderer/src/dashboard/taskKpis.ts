import type { DashboardStats } from '@morvela/contract/dashboard';
import type { TriageTask } from '../tasks/taskRecords.ts';
import { isFinished } from '../tasks/taskStatus.ts';

export type OverdueStats = { count: number; totalOpen: number; percentage: number };

export type TaskKpis = {
  criticalCount: number;
  highCount: number;
  overdueStats: OverdueStats;
  clientsWithActiveTasks: number;
};

/** One figure of the tasks card, with its share of the open tasks. */
export type TaskMetric = {
  key: 'total' | 'overdue' | 'critical' | 'high';
  label: string;
  count: number;
  percent: number;
};

export const isOpen = ({ status }: Pick<TriageTask, 'status'>) => !isFinished(status);

/** Guards against figures that an older or broken server leaves out. */
const isCount = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0;

const percentOf = (count: number, total: number) => (total > 0 ? Math.round((count / total) * 100) : 0);

const toOverdueStats = (count: number, totalOpen: number): OverdueStats => ({
  count,
  totalOpen,
  percentage: percentOf(count, totalOpen),
});

/** The server's figures, unless one of them can't be used: then none is. */
export const toServerTaskKpis = (stats: DashboardStats | undefined): TaskKpis | undefined => {
  if (!stats?.openTasksByPriority) return undefined;
  const { openTasks, overdueTasks, criticalTasks, clientsWithOpenTasks, openTasksByPriority } = stats;
  if (![openTasks, overdueTasks, criticalTasks, clientsWithOpenTasks].every(isCount)) return undefined;
  return {
    criticalCount: criticalTasks,
    highCount: isCount(openTasksByPriority.HIGH) ? openTasksByPriority.HIGH : 0,
    overdueStats: toOverdueStats(overdueTasks, openTasks),
    clientsWithActiveTasks: clientsWithOpenTasks,
  };
};

/** The same figures of the tasks that are loaded. */
export const toFallbackTaskKpis = (tasks: TriageTask[]): TaskKpis => {
  const open = tasks.filter(isOpen);
  const clients = new Set(open.map(task => task.client).filter(client => client !== '-'));
  return {
    criticalCount: open.filter(task => task.priority === 'critical').length,
    highCount: open.filter(task => task.priority === 'high').length,
    overdueStats: toOverdueStats(open.filter(task => task.dueState === 'overdue').length, open.length),
    clientsWithActiveTasks: clients.size,
  };
};

export const toTaskMetrics = ({ criticalCount, highCount, overdueStats }: TaskKpis): TaskMetric[] => {
  const { count: overdueCount, totalOpen } = overdueStats;
  const metric = (key: TaskMetric['key'], label: string, count: number) => ({
    key,
    label,
    count,
    percent: Math.min(100, percentOf(count, totalOpen)),
  });
  return [
    metric('total', 'Total open', totalOpen),
    metric('overdue', 'Overdue', overdueCount),
    metric('critical', 'Critical', criticalCount),
    metric('high', 'High', highCount),
  ];
};
