import { cn } from '@morvela/ui';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import type { TaskDetail } from '../taskRecords.ts';
import type { TaskRights } from './taskRights.ts';
import { TitledCard } from './TitledCard.tsx';

export const DeadlineCard = ({ task, rights }: { task: TaskDetail; rights: TaskRights }) => {
  const { t } = taskTriageTexts;
  return (
    <TitledCard title={t('detail.deadlineRisk')}>
      <div className="flex justify-between gap-3 text-[13px]">
        <span className="text-neutral-500">{t('detail.dueDate')}</span>
        <span className="font-medium text-neutral-900">{task.deadline.date}</span>
      </div>
      {task.dueDate && (
        <div className="mt-2 border-t pt-2">
          {rights.isFinished ? (
            <p className="text-md font-semibold text-neutral-900">
              {rights.isClosed ? 'Task Closed' : 'Task Completed'}
            </p>
          ) : (
            <DaysLeft days={task.deadline.daysLeft} />
          )}
        </div>
      )}
    </TitledCard>
  );
};

const DaysLeft = ({ days }: { days: number }) => {
  const { t } = taskTriageTexts;
  const isOverdue = days < 0;
  return (
    <p className={cn('flex items-baseline gap-1.5', isOverdue ? 'text-danger-500' : 'text-neutral-900')}>
      <span className="text-2xl font-bold">{days === 0 ? t('detail.deadline.today') : Math.abs(days)}</span>
      {days !== 0 && (
        <span className="text-[13px]">
          {isOverdue ? t('detail.deadline.daysOverdue') : t('detail.deadline.daysLeft')}
        </span>
      )}
    </p>
  );
};
