import { Button, cn, TaskRow } from '@morvela/ui';
import { CalendarDays, SquareCheckBig } from 'lucide-react';
import { widgetsTexts } from '../locales/enWidgets.ts';
import { DUE_STATE_CLASS, type TaskDueState } from '../tasks/taskDue.ts';
import { CARD_HEADER_BUTTON_CLASS, CardHeader, CardHeaderBadge } from './CardHeader.tsx';
import type { HighPriorityTask } from './highPriorityTasks.ts';
import { ListCard } from './ListCard.tsx';

const DUE_STATE_BADGE: Readonly<Record<TaskDueState, { label?: string; dot: string }>> = {
  overdue: { label: 'Overdue', dot: 'bg-danger-400' },
  soon: { label: 'Due Today', dot: 'bg-attention-400' },
  upcoming: { label: 'Upcoming', dot: 'bg-warning-400' },
  normal: { dot: 'bg-neutral-300' },
};

type Props = {
  tasks: HighPriorityTask[];
  overdueCount: number;
  isLoading: boolean;
  /** Without these, tasks can be read here but not opened. */
  onViewAll?: () => void;
  onTaskClick?: (taskId: string) => void;
};

export const HighPriorityTasks = ({ tasks, overdueCount, isLoading, onViewAll, onTaskClick }: Props) => {
  const { t } = widgetsTexts;
  const header = (
    <CardHeader
      icon={<SquareCheckBig />}
      title={t('highPriorityTasks.title')}
      badge={
        overdueCount > 0 && (
          <CardHeaderBadge tone="danger" dot>
            {t('highPriorityTasks.criticalCount', { count: overdueCount })}
          </CardHeaderBadge>
        )
      }
      actions={
        onViewAll && (
          <Button size="small" className={CARD_HEADER_BUTTON_CLASS} onClick={onViewAll}>
            {t('highPriorityTasks.viewAll')}
          </Button>
        )
      }
    />
  );
  return (
    <ListCard
      header={header}
      isLoading={isLoading}
      loadingText={t('highPriorityTasks.loading')}
      emptyText={t('highPriorityTasks.empty')}
      isEmpty={tasks.length === 0}
    >
      {tasks.map(task => (
        <TaskRow
          key={task.id}
          title={task.title}
          meta={<DueMark task={task} />}
          priority={task.priority}
          assignee={{ initials: task.assignee.initials }}
          onClick={onTaskClick && (() => onTaskClick(task.id))}
        />
      ))}
    </ListCard>
  );
};

const DueMark = ({ task: { due, dueState, dueDateLabel } }: { task: HighPriorityTask }) => {
  const { dot, label = '' } = DUE_STATE_BADGE[dueState];
  const urgency = dueDateLabel || label;
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      <span className={cn('size-1.5 shrink-0 rounded-full', dot)} />
      <CalendarDays size={12} className="shrink-0" aria-hidden />
      <span className="truncate">
        {due}
        {urgency && (
          <>
            {' · '}
            <span className={DUE_STATE_CLASS[dueState]}>{urgency}</span>
          </>
        )}
      </span>
    </span>
  );
};
