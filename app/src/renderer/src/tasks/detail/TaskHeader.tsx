import { Button, StatusPill } from '@morvela/ui';
import { Pencil } from 'lucide-react';
import type { ReactNode } from 'react';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { PRIORITY_INTENT, PRIORITY_LABEL } from '../taskPriority.ts';
import type { TaskDetail } from '../taskRecords.ts';
import { FailureNote } from './FailureNote.tsx';
import type { TaskRights } from './taskRights.ts';

type Props = {
  task: TaskDetail;
  rights: TaskRights;
  onEdit: () => void;
  /** Absent for a task without a client, and for whoever may not see clients. */
  onViewClient?: () => void;
  /** Why the last step was refused. */
  error: string;
  onErrorClose: () => void;
  /** The controls for status and assignee. */
  children: ReactNode;
};

export const TaskHeader = ({ task, rights, onEdit, onViewClient, error, onErrorClose, children }: Props) => {
  const { t } = taskTriageTexts;
  return (
    <header className="rounded-lg border bg-surface-card p-4 shadow-sm">
      {/* Beside a narrow title the buttons would leave it a word a line. */}
      <div className="flex flex-wrap items-start gap-x-4 gap-y-2">
        <h1 className="min-w-0 flex-1 basis-64 text-lg leading-6 font-semibold wrap-anywhere text-neutral-900">
          {task.fullTitle}
        </h1>
        <div className="flex shrink-0 gap-2">
          {rights.canEdit && (
            <Button size="small" icon={<Pencil size={13} aria-hidden />} onClick={onEdit}>
              {t('detail.edit')}
            </Button>
          )}
          <Button size="small" disabled={!onViewClient} onClick={onViewClient}>
            {t('detail.viewClient')} →
          </Button>
        </div>
      </div>
      <div className="mt-2.5 flex flex-wrap gap-1.5">
        <StatusPill status={PRIORITY_INTENT[task.priority]}>{PRIORITY_LABEL[task.priority]}</StatusPill>
        <StatusPill>{task.category}</StatusPill>
        <StatusPill status="primary">{task.taskNumber || task.id}</StatusPill>
        {rights.seesFinance && (
          <StatusPill status={task.chargeable ? 'success' : 'neutral'}>
            {task.chargeable ? t('detail.chargeable') : t('detail.nonChargeable')}
          </StatusPill>
        )}
      </div>
      <div className="mt-3 flex flex-wrap items-center gap-x-3 gap-y-2">{children}</div>
      <FailureNote text={error} onClose={onErrorClose} className="mt-3" />
    </header>
  );
};
