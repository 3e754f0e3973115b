import { useState } from 'react';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { confirmDialog } from '../../notices/confirmDialog.ts';
import { useToast } from '../../notices/useToast.ts';
import { apiErrorMessage } from '../../requests/apiErrors.ts';
import type { TaskDetail } from '../taskRecords.ts';
import { mapFrontendStatus, type TaskViewStatus } from '../taskStatus.ts';
import { useSubmitTaskForReviewMutation, useUpdateTaskStatusMutation } from '../tasksApi.ts';
import type { TaskRights } from './taskRights.ts';

type Inputs = {
  task: TaskDetail;
  rights: TaskRights;
  /** Asks the person for what completing the task takes. */
  openCompletion: () => void;
  /** Comes back with the task as it is after the step. */
  reload: () => Promise<unknown>;
};

/** Where the page offers steps: its status control, and the buttons beside it. */
type Place = 'status' | 'actions';

/**
 * The steps that move a task on: its status, the submission for review and closing. They share one error text
 * and run one at a time; a step is over when the page shows its outcome.
 */
export const useTaskSteps = ({ task, rights, openCompletion, reload }: Inputs) => {
  const { t } = taskTriageTexts;
  const toast = useToast();
  const [updateStatus] = useUpdateTaskStatusMutation();
  const [submitTask] = useSubmitTaskForReviewMutation();
  const [runningTo, setRunningTo] = useState<TaskViewStatus>();
  const [error, setError] = useState('');
  const [startedFrom, setStartedFrom] = useState<Place>('status');

  const run = async (
    to: TaskViewStatus,
    send: () => Promise<{ error?: unknown }>,
    describe: (failure: unknown) => string,
  ) => {
    setError('');
    setRunningTo(to);
    const answer = await send();
    if (answer.error) setError(describe(answer.error));
    else await reload();
    setRunningTo(undefined);
    return !answer.error;
  };

  const moveTo = (to: TaskViewStatus, failure: string) =>
    run(
      to,
      () => updateStatus({ id: task.id, status: mapFrontendStatus(to) }),
      () => failure,
    );

  const submitForReview = async () => {
    if (rights.isPendingReview) return;
    const title = t('review.submitConfirmTitle');
    if (!(await confirmDialog(t('review.submitConfirm'), { title }))) return;
    const isSubmitted = await run(
      'draftReady',
      () => submitTask({ id: task.id }),
      failure => apiErrorMessage(failure, t('review.submitError')),
    );
    if (isSubmitted) toast.success(t('review.submitSuccess'));
  };

  const complete = () => {
    if (rights.isCompleted) return;
    if (!rights.canMoveToDone) setError(t('detail.completeNeedsCloser'));
    else if (!rights.hasClient) setError(t('detail.completeNeedsClient'));
    else if (rights.mustSubmitForReview) void submitForReview();
    else openCompletion();
  };

  const changeStatus = async (to: TaskViewStatus) => {
    if (to === 'done') {
      complete();
      return;
    }
    if (to === 'notATask') {
      const question = t(
        'detail.notATaskConfirm',
        'Are you sure you want to mark this item as Not a Task? This will remove it from active workflows.',
      );
      const title = t('detail.notATaskConfirmTitle', 'Mark as Not a Task');
      if (!(await confirmDialog(question, { title }))) return;
    }
    await moveTo(to, t('detail.statusError'));
  };

  const close = async () => {
    if (await confirmDialog(t('detail.closeConfirm'))) await moveTo('closed', t('detail.closeError'));
  };

  return {
    /** Where a running step leads. */
    runningTo,
    /** What went wrong, for the place where the person took the step. */
    errorAt: (place: Place) => (place === startedFrom ? error : ''),
    clearError: () => setError(''),
    changeStatus: (to: TaskViewStatus) => {
      setStartedFrom('status');
      return changeStatus(to);
    },
    submitForReview: () => {
      setStartedFrom('actions');
      return submitForReview();
    },
    close: () => {
      setStartedFrom('actions');
      return close();
    },
  };
};

export type TaskSteps = ReturnType<typeof useTaskSteps>;
