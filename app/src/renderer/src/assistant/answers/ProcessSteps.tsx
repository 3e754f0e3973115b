import { cn, Spinner } from '@morvela/ui';
import { Check, ChevronRight } from 'lucide-react';
import { useId, useState } from 'react';

type Props = {
  steps: string[];
  /** More may follow: the latest one is shown. */
  isGenerating: boolean;
};

/** What the assistant did for an answer, folded away until someone asks. */
export const ProcessSteps = ({ steps, isGenerating }: Props) => {
  const [isOpen, setIsOpen] = useState(false);
  const listId = useId();
  if (steps.length === 0) return null;
  const done = steps.length === 1 ? '1 step' : `${steps.length} steps`;
  return (
    <div className="text-sm text-neutral-500">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={isOpen ? listId : undefined}
        onClick={() => setIsOpen(!isOpen)}
        className="flex w-full cursor-pointer items-center gap-2 rounded-md py-0.5 text-left font-medium hover:text-neutral-700 focus-visible:outline-2 focus-visible:outline-primary-600"
      >
        {isGenerating ? (
          <Spinner size="small" />
        ) : (
          <Check size={14} className="text-success-600" aria-hidden />
        )}
        <span className="flex-1">{isGenerating ? 'Thinking…' : `Completed in ${done}`}</span>
        <ChevronRight size={14} className={cn('transition-transform', isOpen && 'rotate-90')} aria-hidden />
      </button>
      {isGenerating && (
        <output className={isOpen ? 'sr-only' : 'mt-1 block pl-[22px] wrap-anywhere'}>{steps.at(-1)}</output>
      )}
      {isOpen && (
        <ol id={listId} className="mt-1 flex list-decimal flex-col gap-1 pl-9 wrap-anywhere">
          {steps.map((step, index) => (
            // oxlint-disable-next-line react/no-array-index-key -- steps are only ever added, and may repeat
            <li key={index}>{step}</li>
          ))}
        </ol>
      )}
    </div>
  );
};
