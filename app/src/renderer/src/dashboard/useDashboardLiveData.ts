import { managesFirm, PERMISSIONS } from '@morvela/contract/permissions';
import { useMemo } from 'react';
import { useGetDashboardStatsQuery } from '../firm/firmsApi.ts';
import { useTaskAssigner } from '../permissions/taskAssigner.ts';
import { OPENS_TASKS, usePermissions } from '../permissions/usePermissions.ts';
import { useGetTasksQuery } from '../tasks/tasksApi.ts';
import { useAssigneeResolver } from '../users/useAssigneeResolver.ts';
import { useGetUsersQuery } from '../users/usersApi.ts';
import { toHighPriorityTasks, toServerHighPriorityTasks } from './highPriorityTasks.ts';
import { toFallbackTaskKpis, toServerTaskKpis, toTaskMetrics } from './taskKpis.ts';
import { toServerTeamBandwidth, toTeamBandwidth } from './teamBandwidth.ts';

const LIST_LIMIT = 100;
const READS_TASKS = [PERMISSIONS.DASHBOARD_TASKS_VIEW, ...OPENS_TASKS];

/** The card is for those who also have a say over the whole firm's work. */
const useCanSeeTeam = () => {
  const { has } = usePermissions();
  const seesWholeFirm = managesFirm(useTaskAssigner()) || has(PERMISSIONS.TASKS_VIEW_ALL);
  return seesWholeFirm && has(PERMISSIONS.DASHBOARD_TEAM_VIEW);
};

/**
 * What the dashboard shows. Figures that the server did not send are worked out from the first tasks and people;
 * those are asked for only then.
 */
export const useDashboardLiveData = () => {
  const { hasAny } = usePermissions();
  const canSeeTeam = useCanSeeTeam();
  const resolveAssignee = useAssigneeResolver();

  const statsQuery = useGetDashboardStatsQuery(undefined, {
    // Whoever comes back in the morning finds the new day's figures.
    refetchOnFocus: true,
  });
  const { data: stats, isLoading: isFirstLook } = statsQuery;
  const serverKpis = useMemo(() => toServerTaskKpis(stats), [stats]);
  const lacksTeam = canSeeTeam && !stats?.teamBandwidth;
  const lacksTasks = !serverKpis || !stats?.highPriorityTasks || lacksTeam;

  const tasksQuery = useGetTasksQuery(
    { limit: LIST_LIMIT },
    { skip: isFirstLook || !lacksTasks || !hasAny(READS_TASKS) },
  );
  const usersQuery = useGetUsersQuery(undefined, { skip: isFirstLook || !lacksTeam });
  const loadedTasks = tasksQuery.data?.data;
  const users = usersQuery.data;

  const kpis = useMemo(() => serverKpis ?? toFallbackTaskKpis(loadedTasks ?? []), [serverKpis, loadedTasks]);
  const tasks = useMemo(
    () =>
      stats?.highPriorityTasks
        ? toServerHighPriorityTasks(stats.highPriorityTasks)
        : toHighPriorityTasks(loadedTasks ?? [], resolveAssignee),
    [stats, loadedTasks, resolveAssignee],
  );
  const team = useMemo(() => {
    if (!canSeeTeam) return [];
    return stats?.teamBandwidth
      ? toServerTeamBandwidth(stats.teamBandwidth)
      : toTeamBandwidth(users ?? [], loadedTasks ?? []);
  }, [canSeeTeam, stats, users, loadedTasks]);

  const isUnknown = !stats && !loadedTasks;
  const isWaiting = isUnknown && (statsQuery.isFetching || tasksQuery.isFetching);
  return {
    stats,
    kpis,
    taskMetrics: useMemo(() => toTaskMetrics(kpis), [kpis]),
    tasks,
    team,
    canSeeTeam,
    isLoading: isWaiting || tasksQuery.isLoading || usersQuery.isLoading,
    hasFailed: isUnknown && !isWaiting,
  };
};

export type DashboardLiveData = ReturnType<typeof useDashboardLiveData>;
