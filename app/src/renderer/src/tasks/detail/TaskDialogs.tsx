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
export const TaskDialogs = ({ task, dialog, onClose }: Props) => {
  return (
    <>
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
