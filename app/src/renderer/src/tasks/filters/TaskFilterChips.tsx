import { FilterChip } from '@morvela/ui';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import type { TaskListFilters } from '../../widgets/tableFiltersSlice.ts';
import type { FilterOption } from '../../widgets/allFilter.ts';
import { ClearFiltersButton } from '../../widgets/ClearFiltersButton.tsx';
import { TASK_CATEGORY_LABELS } from '../taskCategories.ts';
import { mapBackendPriority } from '../taskPriority.ts';

type Props = {
  filters: TaskListFilters;
  /** Everybody's own work has one assignee, whatever is chosen. */
  hideAssignees: boolean;
  clients: FilterOption[];
  assignees: FilterOption[];
  onChange: (changed: Partial<TaskListFilters>) => void;
  onClear: () => void;
};

const nameOf = (options: FilterOption[], id: string) => options.find(({ value }) => value === id)?.text ?? id;

/** The filters in force, each with a way out of it. */
export const TaskFilterChips = ({ filters, hideAssignees, clients, assignees, onChange, onClear }: Props) => {
  const { t } = taskTriageTexts;
  const chipsOf = <Name extends 'priority' | 'clientId' | 'assignedToUserId' | 'category'>(
    name: Name,
    toLabel: (value: TaskListFilters[Name][number]) => string,
  ) => {
    const chosen: TaskListFilters[Name][number][] = filters[name];
    return chosen.map(value => ({
      key: `${name}:${value}`,
      label: toLabel(value),
      remove: () => onChange({ [name]: chosen.filter(other => other !== value) }),
    }));
  };
  const chips = [
    ...chipsOf('priority', code =>
      t('triage.filters.priority', { value: t(`priority.${mapBackendPriority(code)}`) }),
    ),
    ...(filters.overdue
      ? [
          {
            key: 'overdue',
            label: t('triage.filterItems.overdueOnly'),
            remove: () => onChange({ overdue: false }),
          },
        ]
      : []),
    ...chipsOf('clientId', id => nameOf(clients, id)),
    ...(hideAssignees ? [] : chipsOf('assignedToUserId', id => nameOf(assignees, id))),
    ...chipsOf('category', code => TASK_CATEGORY_LABELS[code]),
  ];
  return (
    <div className="flex items-start gap-2">
      {/* However many they are, they leave room for the tasks. */}
      <div className="flex max-h-20 flex-wrap gap-2 overflow-y-auto empty:hidden">
        {chips.map(({ key, label, remove }) => (
          <FilterChip
            key={key}
            label={
              <span className="max-w-60 truncate" title={label}>
                {label}
              </span>
            }
            active
            onClear={remove}
          />
        ))}
      </div>
      <ClearFiltersButton onClick={onClear} heightClass="h-[30px]" />
    </div>
  );
};
