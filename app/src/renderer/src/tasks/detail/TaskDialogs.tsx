import { useLeavingNavigate } from '../../forms/leaving.ts';
import { NAV_PATHS } from '../../navigation/navPaths.ts';
import { CloseTaskModal } from '../close/CloseTaskModal.tsx';
import { EditTaskModal } from '../edit/EditTaskModal.tsx';
import { DeclineReassignmentModal } from '../reassign/DeclineReassignmentModal.tsx';
import { RequestReassignmentModal } from '../reassign/RequestReassignmentModal.tsx';
import { ReturnForReworkModal } from '../review/ReturnForReworkModal.tsx';
import { TaskSourceModal } from '../source/TaskSourceModal.tsx';
import type { TaskDetail } from '../taskRecords.ts';
import type { TaskRights } from './taskRights.ts';

export type TaskDialog =
  | 'edit'
  | 'complete'
  | 'returnForRework'
  | 'requestReassignment'
  | 'declineReassignment'
  | 'source';

type Props = {
  task: TaskDetail;
  rights: TaskRights;
  /** The one that is open. */
  dialog: TaskDialog | undefined;
  onClose: () => void;
  reload: () => Promise<unknown>;
};

/** The dialogs that the page of a task opens. */
export const TaskDialogs = ({ task, rights, dialog, onClose, reload }: Props) => {
  const navigate = useLeavingNavigate();
  const shared = { task, onClose, onSuccess: () => void reload() };
  return (
    <>
      <EditTaskModal open={dialog === 'edit'} onClose={onClose} task={task} />
      <CloseTaskModal
        open={dialog === 'complete'}
        onClose={onClose}
        task={task}
        canClose={rights.canClose}
        approvesReview={rights.decidesReview}
        onCompleted={invoiceId => {
          void reload();
          if (invoiceId && rights.seesFinance) void navigate(NAV_PATHS.finances);
        }}
      />
      <ReturnForReworkModal open={dialog === 'returnForRework'} {...shared} />
      <RequestReassignmentModal open={dialog === 'requestReassignment'} {...shared} />
      <DeclineReassignmentModal open={dialog === 'declineReassignment'} {...shared} />
      {task.sourceRef && (
        <TaskSourceModal
          taskId={task.id}
          sourceRef={task.sourceRef}
          open={dialog === 'source'}
          onClose={onClose}
        />
      )}
    </>
  );
};
