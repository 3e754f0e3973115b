import { Button, Spinner } from '@morvela/ui';
import { RotateCw } from 'lucide-react';
import { lateScreen } from '../../loading/screen.tsx';
import type { AssistantMessage } from '../assistantMessage.ts';
import { ProcessSteps } from './ProcessSteps.tsx';

/** Markdown is fetched with the first question, while its answer is on the way. */
export const ReplyMarkdown = lateScreen(() => import('./ReplyMarkdown.tsx').then(file => file.ReplyMarkdown));

type Props = {
  message: AssistantMessage;
  /** What the message shows of its content. */
  body: string;
  isBeingWritten: boolean;
  question?: AssistantMessage;
  onRetry: (question: AssistantMessage) => void;
};

/** What the assistant wrote, or what went wrong. */
export const AnswerBody = ({ message, body, isBeingWritten, question, onRetry }: Props) => {
  const { steps = [], laterSteps = [], isError } = message;
  if (!body) {
    if (!isBeingWritten || steps.length > 0) return null;
    return (
      <output className="flex items-center gap-2 text-sm text-neutral-500">
        <Spinner size="small" />
        Thinking…
      </output>
    );
  }
  // What was done while the answer was written stands where it happened, unless an error took the text's place.
  const splitAt = isError ? 0 : message.splitAt;
  const isSplit = laterSteps.length > 0 && splitAt !== undefined;
  const start = isSplit ? body.slice(0, splitAt) : body;
  const rest = isSplit ? body.slice(splitAt) : '';
  return (
    <>
      {start && <Reply content={start} />}
      {isSplit && <ProcessSteps steps={laterSteps} isGenerating={isBeingWritten} />}
      {rest.trim() && <Reply content={rest} />}
      {isError && question && (
        <Button
          size="small"
          icon={<RotateCw size={13} aria-hidden />}
          onClick={() => onRetry(question)}
          className="self-start"
        >
          Retry
        </Button>
      )}
    </>
  );
};

/** The text stands as it was written until markdown can be drawn. */
const Reply = ({ content }: { content: string }) => (
  <ReplyMarkdown
    content={content}
    meanwhile={<p className="text-[13px] leading-5 whitespace-pre-wrap">{content}</p>}
  />
);
