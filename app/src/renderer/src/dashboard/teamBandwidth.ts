import type { DashboardTeamRow } from '@morvela/contract/dashboard';
import type { FirmUser } from '@morvela/contract/users';
import type { TriageTask } from '../tasks/taskRecords.ts';
import { getAssigneeMeta } from '../users/assigneeMeta.ts';
import { isOpen } from './taskKpis.ts';

export type TeamMember = {
  id: string;
  name: string;
  initials: string;
  /** Whole per cent of a full load, at most 100. */
  utilization: number;
  taskCount: number;
};

const MAX_TEAM_ROWS = 10;
const FULL_LOAD_TASKS = 20;

const toTeamMember = (id: string, name: string, taskCount: number, utilization?: number): TeamMember => {
  const isMeasured = typeof utilization === 'number' && Number.isFinite(utilization);
  const percent = isMeasured ? utilization : (taskCount / FULL_LOAD_TASKS) * 100;
  return {
    id,
    name,
    initials: getAssigneeMeta(id, name).initials,
    utilization: Math.max(0, Math.min(100, Math.round(percent))),
    taskCount,
  };
};

export const toServerTeamBandwidth = (rows: DashboardTeamRow[]) =>
  rows
    .slice(0, MAX_TEAM_ROWS)
    .map(({ userId, name, tasksAssigned, utilization }) =>
      toTeamMember(userId, name, tasksAssigned, utilization),
    );

/** From the loaded tasks; whoever has the least to do comes first. */
export const toTeamBandwidth = (users: Pick<FirmUser, 'userId' | 'name'>[], tasks: TriageTask[]) => {
  const openTasks = tasks.filter(isOpen);
  return users
    .map(({ userId, name }) =>
      toTeamMember(userId, name, openTasks.filter(task => task.assignedToUserId === userId).length),
    )
    .sort((a, b) => a.taskCount - b.taskCount)
    .slice(0, MAX_TEAM_ROWS);
};
