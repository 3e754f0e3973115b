import { Alert, Button } from '@morvela/ui';
import { useState } from 'react';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { useToast } from '../../notices/useToast.ts';
import type { TaskDetail } from '../taskRecords.ts';
import { useCancelReassignmentRequestMutation } from '../tasksApi.ts';
import type { TaskRights } from './taskRights.ts';

type Props = {
  task: TaskDetail;
  rights: TaskRights;
  assigneeName: string;
  onDecline: () => void;
  onReassign: () => void;
  /** Comes back with the task as it is after the withdrawal. */
  reload: () => Promise<unknown>;
};

/** An assignee asks to be relieved of the task. */
export const ReassignmentBanner = ({ task, rights, assigneeName, onDecline, onReassign, reload }: Props) => {
  const { t } = taskTriageTexts;
  const request = task.reassignmentRequest;
  if (!request) return null;
  return (
    <Alert
      type="warning"
      message={
        rights.asksForReassignment
          ? t('detail.yourReassignmentPendingTitle', 'Reassignment Request Pending')
          : t('detail.reassignmentRequestedTitle', 'Reassignment Requested')
      }
      description={
        <>
          {rights.asksForReassignment ? (
            <p>
              {t(
                'detail.yourReassignmentPendingSubtitle',
                'You have requested to reassign this task. Your request is pending review by the original task author & Managing Partner.',
              )}
            </p>
          ) : (
            <p>
              <strong>{request.requestedByName || assigneeName}</strong>{' '}
              {t('detail.reassignmentRequestedSubtitle', 'has requested to reassign this task.')}
            </p>
          )}
          <p className="whitespace-pre-line">
            {t('detail.reason', 'Reason:')} "{request.reason}"
          </p>
          <div className="mt-2 flex flex-wrap gap-2">
            {rights.asksForReassignment && <CancelRequest taskId={task.id} reload={reload} />}
            {rights.resolvesReassignment && (
              <>
                <Button size="small" onClick={onDecline}>
                  {t('detail.decline', 'Decline')}
                </Button>
                <Button size="small" variant="primary" onClick={onReassign}>
                  {t('detail.reassignTask', 'Reassign Task')} →
                </Button>
              </>
            )}
          </div>
        </>
      }
    />
  );
};

const CancelRequest = ({ taskId, reload }: { taskId: string; reload: () => Promise<unknown> }) => {
  const { t } = taskTriageTexts;
  const toast = useToast();
  const [cancelRequest] = useCancelReassignmentRequestMutation();
  const [isRunning, setIsRunning] = useState(false);

  const cancel = async () => {
    setIsRunning(true);
    const { error } = await cancelRequest({ id: taskId });
    if (error) toast.error(t('detail.reassignmentCancelError'));
    else {
      toast.success(t('detail.reassignmentCancelSuccess'));
      await reload();
    }
    setIsRunning(false);
  };

  return (
    <Button size="small" loading={isRunning} onClick={() => void cancel()}>
      {t('detail.cancelReassignmentRequest')}
    </Button>
  );
};
