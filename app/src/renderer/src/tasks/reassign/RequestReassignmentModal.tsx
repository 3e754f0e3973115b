import { UserRoundMinus } from 'lucide-react';
import { z } from 'zod';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { freshAtOpening } from '../../forms/freshAtOpening.tsx';
import { ReasonModal } from '../form/ReasonModal.tsx';
import type { TaskDetail } from '../taskRecords.ts';
import { useRequestReassignmentMutation } from '../tasksApi.ts';
import { ReassignmentFacts } from './ReassignmentFacts.tsx';

const REASON_MIN = 5;
const REASON_MAX = 1000;

const schema = z.object({
  reason: z
    .string()
    .min(REASON_MIN, 'Please provide a clear reason for requesting reassignment (at least 5 characters)')
    .max(REASON_MAX, 'Reason must be under 1000 characters'),
});

type Props = { open: boolean; onClose: () => void; task: TaskDetail; onSuccess: () => void };

/** An assignee asks to be relieved of the task. */
export const RequestReassignmentModal = freshAtOpening<Props>(({ task, ...dialog }) => {
  const { t } = taskTriageTexts;
  const [requestReassignment] = useRequestReassignmentMutation();
  return (
    <ReasonModal
      {...dialog}
      icon={<UserRoundMinus />}
      title={t('detail.requestReassignmentTitle', 'Request Task Reassignment')}
      schema={schema}
      label={t('detail.reassignmentReasonLabel', 'Reason for Reassignment')}
      placeholder={t(
        'detail.reassignmentReasonPlaceholder',
        'Explain why this task should be reassigned (e.g. specialized GST notice requires senior GST partner, current peak audit deadline workload, leave schedule)...',
      )}
      rows={4}
      required
      cancelLabel={t('common.cancel', 'Cancel')}
      submitLabel={t('detail.submitReassignment', 'Submit Request')}
      send={reason => requestReassignment({ id: task.id, reason: reason.trim() })}
      successText={t(
        'detail.reassignmentRequestSuccess',
        'Reassignment request submitted to task author & Managing Partner.',
      )}
      failureText={t(
        'detail.reassignmentRequestError',
        'Failed to submit reassignment request. Please try again.',
      )}
    >
      <ReassignmentFacts
        facts={[
          ['Task:', task.fullTitle || task.title],
          ['Current Assignee:', task.assignedUser?.name || task.assignment.assignee.name || 'You'],
        ]}
      />
      <p className="text-[13px] text-neutral-600">
        {t(
          'detail.reassignmentExplainer',
          'Your request will be routed to the original task author and Managing Partner for review and reallocation.',
        )}
      </p>
    </ReasonModal>
  );
});
