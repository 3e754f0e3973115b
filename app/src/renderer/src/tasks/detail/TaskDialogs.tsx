import { useEffect, useRef } from 'react';
import { useNavigate } from 'react-router';
import { NAV_PATHS } from '../../app/navPaths.ts';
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
  dialog: TaskDialog | undefined;
  onClose: () => void;
  reload: () => Promise<unknown>;
};

/** The dialogs that the task's page opens, one at a time. */
export const TaskDialogs = ({ task, rights, dialog, onClose, reload }: Props) => {
  const navigate = useNavigate();
  const isOnScreen = useRef(false);
  useEffect(() => {
    isOnScreen.current = true;
    return () => {
      isOnScreen.current = false;
    };
  }, []);

  const showOutcome = () => void reload();
  const finish = (invoiceId?: string) => {
    showOutcome();
    // Who has gone elsewhere meanwhile is not called back.
    if (invoiceId && isOnScreen.current) void navigate(NAV_PATHS.finances);
  };
  const common = { task, onClose };
  return (
    <>
      <EditTaskModal {...common} open={dialog === 'edit'} />
      <CloseTaskModal
        {...common}
        open={dialog === 'complete'}
        canClose={rights.canClose}
        approvesReview={rights.decidesReview}
        onCompleted={finish}
      />
      <ReturnForReworkModal {...common} open={dialog === 'returnForRework'} onSuccess={showOutcome} />
      <RequestReassignmentModal {...common} open={dialog === 'requestReassignment'} onSuccess={showOutcome} />
      <DeclineReassignmentModal {...common} open={dialog === 'declineReassignment'} onSuccess={showOutcome} />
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
