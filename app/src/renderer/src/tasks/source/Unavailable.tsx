import { FileQuestionMark } from 'lucide-react';

export const Unavailable = ({ reason }: { reason: string }) => (
  <div className="flex flex-col items-center gap-2 py-10 text-center">
    <FileQuestionMark size={24} aria-hidden className="text-neutral-400" />
    <p className="text-[13px] font-medium text-neutral-900">{reason}</p>
    <p className="text-xs text-neutral-500">
      The task itself is unaffected — only the original source could not be shown.
    </p>
  </div>
);
