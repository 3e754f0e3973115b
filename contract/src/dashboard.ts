import type { PageMeta } from './envelope.ts';
import type { TaskPriority } from './tasks.ts';

export type DashboardHighPriorityRow = {
  id: string;
  title: string;
  priority: TaskPriority;
  dueDate: string | null;
  /** The assignee's name. */
  assignedTo: string | null;
};

export type DashboardTeamRow = { userId: string; name: string; tasksAssigned: number; utilization?: number };

/** Rupees of late fee accrued so far, and those that would accrue if the tasks due within the horizon slip. */
export type DashboardPenalty = {
  accrued: number;
  projected: number;
  horizonDays: number;
  clientsAtRisk: number;
};

export type DashboardStats = {
  openTasks: number;
  overdueTasks: number;
  criticalTasks: number;
  clientsWithOpenTasks: number;
  openTasksByPriority: Record<TaskPriority, number>;
  highPriorityTasks?: DashboardHighPriorityRow[];
  teamBandwidth?: DashboardTeamRow[];
  /** Only for members with finance access. */
  penalty?: DashboardPenalty;
  activeClients?: number;
  totalClients?: number;
};

export type PenaltyBreakdownRow = {
  taskId: string;
  taskNumber?: string;
  title: string;
  clientName?: string;
  accrued: number;
  projected: number;
  /** False when the penalty is interest that cannot be put as an amount. */
  isQuantified: boolean;
  daysOverdue: number;
  dueDate: string;
  source: 'DESCRIPTION' | 'WEB' | 'RULE';
  reason: string;
  category?: string;
  proof?: string;
  checkedAt?: string;
};

export type PenaltyBreakdownSummary = DashboardPenalty & { unquantifiedTasks?: number };

export type PenaltyBreakdownMeta = PageMeta & { summary?: PenaltyBreakdownSummary; isTruncated?: boolean };

/** A document of the knowledge base in the dashboard's feed. */
export type DashboardNotification = { id: string; title: string; preview?: string; url?: string };
