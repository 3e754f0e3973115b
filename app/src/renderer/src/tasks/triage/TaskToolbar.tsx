import { PERMISSIONS } from '@morvela/contract/permissions';
import { Button, SearchBar, ViewToggle } from '@morvela/ui';
import { Calendar, Columns3, List, Plus, RefreshCw } from 'lucide-react';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import type { TaskListFilters } from '../../widgets/tableFiltersSlice.ts';
import { usePermissions } from '../../permissions/usePermissions.ts';
import { TipArea } from '../../widgets/TipArea.tsx';
import { GroupByMenu } from '../filters/GroupByMenu.tsx';
import { SourceFilterMenu } from '../filters/SourceFilterMenu.tsx';
import type { TaskView } from '../filters/taskFilters.ts';
import { useSyncCalendar } from './useSyncCalendar.ts';

type Props = {
  view: TaskView;
  onViewChange: (view: TaskView) => void;
  filters: TaskListFilters;
  onSearch: (text: string) => void;
  onFilter: (changed: Partial<TaskListFilters>) => void;
  onCreate: () => void;
};

const VIEWS = [
  { key: 'list', Icon: List },
  { key: 'kanban', Icon: Columns3 },
  { key: 'calendar', Icon: Calendar },
] as const;

export const TaskToolbar = ({ view, onViewChange, filters, onSearch, onFilter, onCreate }: Props) => {
  const { t } = taskTriageTexts;
  const mayCreate = usePermissions().has(PERMISSIONS.TASKS_CREATE);
  const { handleSyncCalendar, isSyncing } = useSyncCalendar();
  const labels = {
    list: t('triage.view.list'),
    kanban: t('triage.view.kanban'),
    calendar: t('triage.view.calendar', 'Calendar'),
  };
  const views = VIEWS.map(({ key, Icon }) => ({
    key,
    icon: <Icon size={14} aria-hidden />,
    label: <span className="@max-4xl:sr-only">{labels[key]}</span>,
    title: labels[key],
  }));
  return (
    <TipArea placement="top" className="@container flex flex-wrap items-center gap-2">
      <ViewToggle options={views} value={view} onChange={onViewChange} />
      <span className="mx-1 h-5 w-px bg-border-default @max-4xl:hidden" />
      <SourceFilterMenu
        sourceFilter={filters.sourceFilter}
        onSourceFilterChange={sourceFilter => onFilter({ sourceFilter })}
      />
      {view === 'list' && <GroupByMenu value={filters.groupBy} onChange={groupBy => onFilter({ groupBy })} />}
      <SearchBar
        value={filters.taskSearch}
        onChange={onSearch}
        placeholder={t('triage.filters.searchTask', 'Search tasks by name or ID...')}
        className="ml-auto max-w-72 min-w-28 flex-1"
      />
      {mayCreate && (
        <>
          <span data-tip="Sync Calendar">
            <Button
              aria-label="Sync Calendar"
              className="h-9 w-9"
              icon={<RefreshCw size={15} className={isSyncing ? 'animate-spin' : undefined} />}
              disabled={isSyncing}
              onClick={() => void handleSyncCalendar()}
            />
          </span>
          <Button variant="primary" className="h-9" icon={<Plus size={15} />} onClick={onCreate}>
            {t('triage.newTask')}
          </Button>
        </>
      )}
    </TipArea>
  );
};
