import { Undo2 } from 'lucide-react';
import { z } from 'zod';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { freshAtOpening } from '../../forms/freshAtOpening.tsx';
import { ReasonModal } from '../form/ReasonModal.tsx';
import { TaskLine } from '../form/TaskLine.tsx';
import type { TaskDetail } from '../taskRecords.ts';
import { useReturnTaskForReworkMutation } from '../tasksApi.ts';

const RETURN_COMMENT_MAX = 2000;

const schema = z.object({
  reason: z
    .string()
    .trim()
    .min(1, 'Explain what needs rework')
    .max(RETURN_COMMENT_MAX, 'Keep it under 2000 characters'),
});

type Props = { open: boolean; onClose: () => void; task: TaskDetail; onSuccess: () => void };

/** A reviewer sends the task back to its assignee. */
export const ReturnForReworkModal = freshAtOpening<Props>(({ task, ...dialog }) => {
  const { t } = taskTriageTexts;
  const [returnTask] = useReturnTaskForReworkMutation();
  return (
    <ReasonModal
      {...dialog}
      icon={<Undo2 />}
      title={t('review.returnTitle')}
      schema={schema}
      label={t('review.returnCommentLabel')}
      placeholder={t('review.returnCommentPlaceholder')}
      rows={4}
      required
      maxLength={RETURN_COMMENT_MAX}
      cancelLabel={t('closeModal.cancel')}
      submitLabel={t('review.returnConfirm')}
      send={comment => returnTask({ id: task.id, comment })}
      successText={t('review.returnSuccess')}
      failureText={t('review.returnError')}
    >
      <TaskLine task={task} />
    </ReasonModal>
  );
});
