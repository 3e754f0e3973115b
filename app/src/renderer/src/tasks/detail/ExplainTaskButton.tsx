import { Button } from '@morvela/ui';
import { Sparkles } from 'lucide-react';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { GENERIC_ERROR } from '../../requests/apiErrors.ts';
import { store } from '../../store/store.ts';
import { useToast } from '../../notices/useToast.ts';
import { openWithPrompt } from '../../store/openWithPrompt.ts';
import { useTaskBriefComposer } from '../brief/useTaskBriefComposer.ts';
import { personOf } from '../../session/personChangeMiddleware.ts';
import { useAssigneeResolver } from '../../users/useAssigneeResolver.ts';
import type { TaskComment, TaskDetail } from '../taskRecords.ts';
import { tasksApi } from '../tasksApi.ts';
import { buildBriefSummary } from './buildBriefSummary.ts';
import { historyItems } from './historyItems.tsx';

type Props = { task: TaskDetail; assigneeName: string };

/** Asks the assistant about the task, and gives it everything that the page knows. */
export const ExplainTaskButton = ({ task, assigneeName }: Props) => {
  const { t } = taskTriageTexts;
  const toast = useToast();
  const resolveAssignee = useAssigneeResolver();
  const { composeBrief, isComposing } = useTaskBriefComposer();

  const nameOf = (userId?: string | null) => (userId ? resolveAssignee(userId).name : undefined);
  const withAuthor = (comment: TaskComment) => ({ ...comment, author: resolveAssignee(comment.userId).name });

  const compose = () => {
    // The timeline on the page keeps it loaded.
    const { data: history = [] } = tasksApi.endpoints.getTaskHistory.select(task.id)(store.getState());
    const lines = historyItems(history, { task, resolveAssignee, t, openAttachment: () => {} });
    const reviewerName = nameOf(task.reportedToUserId);
    return composeBrief({
      detail: task,
      assigneeName,
      creatorName: nameOf(task.createdByUserId),
      timeline: lines.map(({ plainText, time }) => ({ text: plainText, time })),
      comments: task.comments.internal.map(withAuthor),
      clientComments: task.comments.client.map(withAuthor),
      reviewer: reviewerName ? { name: reviewerName, role: task.assignment.reportsTo.role } : undefined,
    });
  };

  const explain = async () => {
    const asker = personOf(store.getState().auth);
    const { prompt, followUps } = await compose();
    // Whoever has signed in meanwhile must not send it.
    if (personOf(store.getState().auth) !== asker) return;
    store.dispatch(
      openWithPrompt({
        prompt,
        displayPrompt: buildBriefSummary(task),
        followUps,
        contextTaskId: task.id,
        contextTaskLabel: task.taskNumber || task.title,
        startNewThread: true,
      }),
    );
  };

  return (
    <Button
      block
      icon={<Sparkles size={14} aria-hidden />}
      disabled={isComposing}
      onClick={() => void explain().catch(() => toast.error(GENERIC_ERROR))}
    >
      {isComposing ? t('detail.gatheringContext') : t('detail.getFullDetails')}
    </Button>
  );
};
