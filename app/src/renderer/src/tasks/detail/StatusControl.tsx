import { Select, StatusPill } from '@morvela/ui';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import type { TaskDetail } from '../taskRecords.ts';
import { TASK_STATUS, type TaskViewStatus } from '../taskStatus.ts';
import { statusChoices, type TaskRights } from './taskRights.ts';
import type { TaskSteps } from './useTaskSteps.ts';

type Props = { task: TaskDetail; rights: TaskRights; steps: TaskSteps };

export const StatusControl = ({ task, rights, steps: { runningTo, changeStatus } }: Props) => {
  const { t } = taskTriageTexts;
  const choices = statusChoices(rights);
  if (choices.length === 0) {
    const { intent, label } = TASK_STATUS[task.status];
    return <StatusPill status={intent}>{label}</StatusPill>;
  }

  const labelOf = (status: TaskViewStatus) => {
    if (rights.isNotATask && status === 'notStarted') {
      return t('detail.restoreTask', 'Restore to Not Started');
    }
    if (rights.isPendingReview && status === 'draftReady') return t('review.pendingReview');
    return TASK_STATUS[status].label;
  };

  return (
    <Select
      aria-label="Status"
      className="w-40"
      // "Restore to Not Started" is longer than any status.
      popupMatchSelectWidth={false}
      value={runningTo ?? task.status}
      options={choices.map(status => ({ value: status, label: labelOf(status) }))}
      disabled={runningTo !== undefined}
      loading={runningTo !== undefined}
      onChange={status => void changeStatus(status)}
    />
  );
};
