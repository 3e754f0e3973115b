import { CircleX } from 'lucide-react';
import { z } from 'zod';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { freshAtOpening } from '../../forms/freshAtOpening.tsx';
import { ReasonModal } from '../form/ReasonModal.tsx';
import type { TaskDetail } from '../taskRecords.ts';
import { useRejectReassignmentRequestMutation } from '../tasksApi.ts';
import { ReassignmentFacts } from './ReassignmentFacts.tsx';

const schema = z.object({ reason: z.string().max(1000, 'Reason must be under 1000 characters') });

type Props = { open: boolean; onClose: () => void; task: TaskDetail; onSuccess: () => void };

/** Leaves the task with the assignee who asked to be relieved of it. */
export const DeclineReassignmentModal = freshAtOpening<Props>(({ task, ...dialog }) => {
  const { t } = taskTriageTexts;
  const [rejectRequest] = useRejectReassignmentRequestMutation();
  const { requestedByName, reason } = task.reassignmentRequest ?? {};
  const assigneeName = task.assignedUser?.name || task.assignment.assignee.name || 'Assignee';
  return (
    <ReasonModal
      {...dialog}
      icon={<CircleX />}
      title={t('detail.declineReassignmentTitle', 'Decline Reassignment Request')}
      schema={schema}
      label={t('detail.declineNoteLabel', 'Feedback / Note for Assignee (Optional)')}
      placeholder={t(
        'detail.declineNotePlaceholder',
        'Optional explanation (e.g. priority deadline, assistance will be provided)...',
      )}
      rows={3}
      cancelLabel={t('common.cancel', 'Cancel')}
      submitLabel={t('detail.confirmDecline', 'Decline Request')}
      submitVariant="danger"
      send={note => rejectRequest({ id: task.id, rejectReason: note.trim() || undefined })}
      successText={t(
        'detail.reassignmentDeclineSuccess',
        'Reassignment request declined. Task remains with current assignee.',
      )}
      failureText={t(
        'detail.reassignmentDeclineError',
        'Failed to decline reassignment request. Please try again.',
      )}
    >
      <ReassignmentFacts
        facts={[
          ['Requested By:', requestedByName || assigneeName],
          ...(reason ? [['Reason Given:', `"${reason}"`] as const] : []),
        ]}
      />
      <p className="text-[13px] text-neutral-600">
        {t(
          'detail.declineExplainer',
          'Declining will keep the task assigned to the current team member and record the decision in the task history.',
        )}
      </p>
    </ReasonModal>
  );
});
