import { Empty, ErrorState, Spinner } from '@morvela/ui';
import { useCallback } from 'react';
import { useNavigate } from 'react-router';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { circleTaskPath } from '../../circle/outsourcedTask.ts';
import { LoadingLayer } from '../../widgets/LoadingLayer.tsx';
import { FullCalendar } from '../calendar/FullCalendar.tsx';
import type { FilterChoices } from '../filters/useFilterChoices.ts';
import type { TaskFilters } from '../filters/useTaskFilters.ts';
import { TaskKanbanView } from '../kanban/TaskKanbanView.tsx';
import { useColumnPages } from '../kanban/useColumnPages.ts';
import { RefreshFailure } from '../RefreshFailure.tsx';
import { taskPath } from '../taskPath.ts';
import { PagedTaskList } from './PagedTaskList.tsx';
import { useShownTasks } from './useShownTasks.ts';

type Props = { asked: TaskFilters; choices: FilterChoices };

/** The tasks in the view that was chosen, or why there are none. */
export const TaskViews = ({ asked, choices }: Props) => {
  const { t } = taskTriageTexts;
  const { view } = asked;
  const navigate = useNavigate();
  const { shown, isOutdated, isFailed, isPartial, retry, setDays } = useShownTasks(asked);
  const { loadingColumn, failedColumns, handleLoadMoreColumn } = useColumnPages(shown?.board, shown?.query);
  const tasks = shown?.tasks;

  const openTask = useCallback(
    (id: string) => {
      const circle = tasks?.find(task => task.id === id)?.circle;
      if (circle) void navigate(circleTaskPath(circle.requirementId));
      else void navigate(taskPath(id), { state: { fromView: view } });
    },
    [tasks, navigate, view],
  );

  if (isFailed) {
    return (
      <ErrorState
        title={t('triage.errorTitle')}
        description={t('triage.errorDesc')}
        retryLabel={t('triage.tryAgain')}
        onRetry={retry}
      />
    );
  }
  if (!shown) {
    return (
      <output className="flex flex-1 flex-col items-center justify-center gap-3 text-[13px] text-neutral-600">
        <Spinner size="large" />
        {t('triage.loading')}
      </output>
    );
  }
  const isEmpty = shown.tasks.length === 0;
  return (
    <div className="relative flex min-h-0 flex-1 flex-col">
      {isPartial && <RefreshFailure className="mb-3" onRetry={retry} />}
      {view === 'list' && (
        <>
          {shown.moreToDecide > 0 && (
            <output className="block pb-2 text-[13px] text-neutral-600">
              {t('triage.moreToDecide', { count: shown.moreToDecide })}
            </output>
          )}
          <PagedTaskList
            asked={asked}
            choices={choices}
            shown={shown}
            isOutdated={isOutdated}
            onTaskClick={openTask}
          />
        </>
      )}
      {view === 'kanban' && isEmpty && <Empty description={t('triage.empty')} />}
      {view === 'kanban' && !isEmpty && (
        <TaskKanbanView
          tasks={shown.tasks}
          columnsData={shown.board?.columns}
          onLoadMoreColumn={handleLoadMoreColumn}
          loadingColumn={loadingColumn}
          failedColumns={failedColumns}
          onTaskClick={openTask}
          isClosedTab={shown.tab === 'closed'}
        />
      )}
      {view === 'calendar' && (
        <>
          {shown.total !== undefined && shown.total > shown.tasks.length && (
            <output className="block pb-2 text-[13px] text-neutral-600">
              {t('triage.calendarCut', { shown: shown.tasks.length, total: shown.total })}
            </output>
          )}
          <FullCalendar tasks={shown.tasks} onDaysChange={setDays} />
        </>
      )}
      {isOutdated && <LoadingLayer text={t('triage.loading')} />}
    </div>
  );
};
