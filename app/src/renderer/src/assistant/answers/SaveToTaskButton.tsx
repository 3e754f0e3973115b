import { Spinner } from '@morvela/ui';
import { Check, Save } from 'lucide-react';
import { useAddCommentMutation } from '../../tasks/tasksApi.ts';
import { PanelButton } from '../PanelButton.tsx';

type Props = { content: string; taskId: string; taskLabel: string | null };

/** Puts an answer among the comments of the task that the chat is about. */
export const SaveToTaskButton = ({ content, taskId, taskLabel }: Props) => {
  const [addComment, { isLoading, isSuccess, isError }] = useAddCommentMutation();
  const task = taskLabel ?? 'task';
  let label = `Save to ${task} notes`;
  if (isSuccess) label = `Saved to ${task}`;
  if (isError) label = 'Could not save — try again';

  const icon = () => {
    if (isLoading) return <Spinner size="small" />;
    return isSuccess ? <Check size={14} aria-hidden /> : <Save size={14} aria-hidden />;
  };
  return (
    <>
      <PanelButton
        label={label}
        disabled={isLoading || isSuccess}
        className={isSuccess ? 'disabled:text-success-600' : ''}
        onClick={() => void addComment({ taskId, content: `**KIRU — task guide**\n\n${content}` })}
      >
        {icon()}
      </PanelButton>
      <output className={isError ? 'text-sm text-danger-500' : 'sr-only'}>
        {(isSuccess || isError) && label}
      </output>
    </>
  );
};
