import { Tooltip } from '@morvela/ui';
import { Info } from 'lucide-react';

/** Tells why the task goes to its assignee. */
export const AssignmentExplanation = ({ reason }: { reason: string }) => (
  <Tooltip title={reason} trigger={['hover', 'focus']}>
    <button
      type="button"
      aria-label="Assignment explanation"
      className="cursor-help rounded-full text-neutral-400 hover:text-primary-600 focus-visible:outline-2 focus-visible:outline-primary-600"
    >
      <Info size={14} aria-hidden />
    </button>
  </Tooltip>
);
