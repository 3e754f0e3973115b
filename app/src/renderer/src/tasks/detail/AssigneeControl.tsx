import { canAssignTask } from '@morvela/contract/taskRights';
import { AvatarInitials, Select } from '@morvela/ui';
import { useState } from 'react';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { confirmDialog } from '../../notices/confirmDialog.ts';
import { type AssigneeMeta, getAssigneeMeta } from '../../users/assigneeMeta.ts';
import { usePeopleChoices } from '../../users/usePeopleChoices.ts';
import { AssignmentExplanation } from '../form/AssignmentExplanation.tsx';
import { ListSpinner } from '../../widgets/ListSpinner.tsx';
import type { TaskDetail } from '../taskRecords.ts';
import { useUpdateTaskMutation } from '../tasksApi.ts';
import type { TaskRights, TaskViewer } from './taskRights.ts';

type Props = {
  task: TaskDetail;
  assignee: AssigneeMeta;
  rights: TaskRights;
  viewer: TaskViewer;
  /** Comes back with the task as it is after the change. */
  reload: () => Promise<unknown>;
};

/** Whose task it is. A managing partner gives it to somebody else right here. */
export const AssigneeControl = ({ task, assignee, rights, viewer, reload }: Props) => {
  const { t } = taskTriageTexts;
  const reason = task.sourceRef?.assignmentReason;
  return (
    <span className="inline-flex min-w-0 items-center gap-1.5">
      {rights.managesFirm && !rights.isCompleted && !rights.isLocked ? (
        <ReassignSelect task={task} rights={rights} viewer={viewer} reload={reload} />
      ) : (
        <span className="inline-flex min-w-0 items-center gap-1.5 rounded-full border py-0.5 pr-3 pl-0.5 text-[13px] text-neutral-900">
          <AvatarInitials initials={assignee.initials} size={24} />
          <span className="truncate" title={assignee.name}>
            {assignee.name || t('options.unassigned', 'Unassigned')}
          </span>
        </span>
      )}
      {reason && <AssignmentExplanation reason={reason} />}
    </span>
  );
};

const NOBODY = '';

const ReassignSelect = ({ task, rights, viewer, reload }: Omit<Props, 'assignee'>) => {
  const { t } = taskTriageTexts;
  const [typed, setTyped] = useState('');
  const { people: users, isSearching } = usePeopleChoices(typed, {
    skip: !rights.loadsUsers,
    chosenId: task.assignedToUserId ?? undefined,
  });
  const [updateTask] = useUpdateTaskMutation();
  const [changingTo, setChangingTo] = useState<string>();

  const assigneeId = task.assignedToUserId ?? NOBODY;
  const isListed = assigneeId === NOBODY || users.some(({ userId }) => userId === assigneeId);
  const people = isListed
    ? users
    : [...users, { userId: assigneeId, name: task.assignedUser?.name || 'Assigned User' }];

  const assign = async (userId: string) => {
    const question = t('detail.reassignConfirm', 'Are you sure you want to change the assignee?');
    if (!(await confirmDialog(question))) return;
    setChangingTo(userId);
    const { error } = await updateTask({ id: task.id, body: { assignedToUserId: userId || null } });
    if (!error) await reload();
    setChangingTo(undefined);
  };

  return (
    <Select
      aria-label={t('detail.fields.assigned')}
      className="w-48"
      popupMatchSelectWidth={260}
      value={changingTo ?? assigneeId}
      disabled={changingTo !== undefined || !rights.loadsUsers}
      loading={changingTo !== undefined}
      showSearch={{ optionFilterProp: 'name', onSearch: setTyped }}
      notFoundContent={isSearching ? <ListSpinner /> : undefined}
      onChange={userId => void assign(userId)}
      options={[
        toOption(NOBODY, t('options.unassigned', 'Unassigned')),
        ...people.map(person =>
          toOption(
            person.userId,
            person.name,
            canAssignTask(viewer, person) ? '' : t('options.moreSenior', 'More senior than you'),
          ),
        ),
      ]}
    />
  );
};

const toOption = (userId: string, name: string, refusal = '') => ({
  value: userId,
  name,
  'aria-label': name,
  disabled: refusal !== '',
  title: refusal || name,
  label: (
    <span className="flex items-center gap-1.5">
      <AvatarInitials initials={getAssigneeMeta(userId, name).initials} size={20} />
      <span className="truncate">{name}</span>
    </span>
  ),
});
