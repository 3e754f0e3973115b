import { Button, cn, Spinner, Tooltip } from '@morvela/ui';
import { Check, Lock, Send, Trash2, Undo2, UserRoundMinus } from 'lucide-react';
import type { ReactNode } from 'react';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import type { TaskDetail } from '../taskRecords.ts';
import { ExplainTaskButton } from './ExplainTaskButton.tsx';
import { FailureNote } from './FailureNote.tsx';
import type { TaskRights } from './taskRights.ts';
import { TitledCard } from './TitledCard.tsx';
import type { TaskSteps } from './useTaskSteps.ts';

type Props = {
  task: TaskDetail;
  assigneeName: string;
  rights: TaskRights;
  steps: TaskSteps;
  isDeleting: boolean;
  deletionError: string;
  onDeletionErrorClose: () => void;
  onComplete: () => void;
  onReturnForRework: () => void;
  onRequestReassignment: () => void;
  onDelete: () => void;
};

export const QuickActions = ({ task, assigneeName, isDeleting, ...props }: Props) => {
  const { t } = taskTriageTexts;
  const { rights, steps, onRequestReassignment, onDelete } = props;
  const mayAskForReassignment =
    rights.isAssignee && !rights.isCompleted && !rights.isReassignmentPending && !rights.managesFirm;
  return (
    <TitledCard title={t('detail.quickActions')}>
      <Spinner size="large" spinning={isDeleting}>
        <div className="flex flex-col gap-2">
          {rights.canEdit && <CompletionActions {...props} />}
          {!rights.isLocked && mayAskForReassignment && (
            <Button block icon={<UserRoundMinus size={14} aria-hidden />} onClick={onRequestReassignment}>
              {t('detail.requestReassignment', 'Request Reassignment')}
            </Button>
          )}
          <ExplainTaskButton task={task} assigneeName={assigneeName} />
          <FailureNote text={steps.errorAt('actions')} onClose={steps.clearError} />
          {rights.canDelete && (
            <Button block danger icon={<Trash2 size={14} aria-hidden />} onClick={onDelete}>
              {t('detail.deleteTask')}
            </Button>
          )}
          <FailureNote text={props.deletionError} onClose={props.onDeletionErrorClose} />
        </div>
      </Spinner>
    </TitledCard>
  );
};

type CompletionProps = Pick<Props, 'rights' | 'steps' | 'onComplete' | 'onReturnForRework'>;

/** What an open task still needs, step by step. */
const CompletionActions = ({ rights, steps, onComplete, onReturnForRework }: CompletionProps) => {
  const { t } = taskTriageTexts;
  const isBusy = steps.runningTo !== undefined;
  const awaitsReview = rights.mustSubmitForReview && rights.isPendingReview;
  const closeHint = rights.isCompleted
    ? !rights.canClose && t('detail.closeDisabledNotOwner')
    : t('detail.closeDisabledNotCompleted');

  let completionHint = '';
  if (!rights.canMoveToDone) completionHint = t('detail.completeNeedsCloser');
  else if (!rights.hasClient) completionHint = t('detail.completeNeedsClient');

  const completionLabel = () => {
    if (rights.isCompleted) return t('detail.completed');
    if (!rights.mustSubmitForReview) return t('detail.markComplete');
    return rights.isPendingReview ? t('review.awaitingReview') : t('detail.submitForReview');
  };

  return (
    <>
      {rights.decidesReview ? (
        <>
          <Tooltip title={completionHint}>
            <Button
              block
              variant="primary"
              icon={<Check size={14} aria-hidden />}
              disabled={isBusy || !rights.hasClient}
              onClick={onComplete}
            >
              {t('review.approve')}
            </Button>
          </Tooltip>
          <Button block icon={<Undo2 size={14} aria-hidden />} disabled={isBusy} onClick={onReturnForRework}>
            {t('review.returnForRework')}
          </Button>
        </>
      ) : (
        <>
          <Tooltip title={rights.isCompleted ? '' : completionHint}>
            <Button
              block
              variant="primary"
              icon={
                rights.mustSubmitForReview ? <Send size={14} aria-hidden /> : <Check size={14} aria-hidden />
              }
              disabled={isBusy || rights.isCompleted || completionHint !== '' || awaitsReview}
              onClick={rights.mustSubmitForReview ? () => void steps.submitForReview() : onComplete}
            >
              {completionLabel()}
            </Button>
          </Tooltip>
          {awaitsReview && <Hint>{t('review.awaitingReviewHint')}</Hint>}
        </>
      )}
      {!rights.isCompleted && completionHint && <Hint>{completionHint}</Hint>}
      <Button
        block
        icon={<Lock size={14} aria-hidden />}
        loading={isBusy}
        disabled={isBusy || !rights.isCompleted || !rights.canClose}
        onClick={() => void steps.close()}
      >
        {t('detail.closeTask')}
      </Button>
      {/* It keeps its place, so that no button moves under the pointer. */}
      {closeHint && <Hint isHidden={isBusy}>{closeHint}</Hint>}
    </>
  );
};

const Hint = ({ isHidden = false, children }: { isHidden?: boolean; children: ReactNode }) => (
  <p className={cn('text-xs leading-4 text-neutral-500', isHidden && 'invisible')}>{children}</p>
);
