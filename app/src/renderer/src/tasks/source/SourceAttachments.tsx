import { Paperclip } from 'lucide-react';
import type { EmailAttachment } from '@morvela/contract/inbox';
import { SourceFileList } from './SourceFileList.tsx';

type Props = { taskId: string; attachments: EmailAttachment[] };

export const SourceAttachments = ({ taskId, attachments }: Props) => {
  if (attachments.length === 0) return null;
  return (
    <div>
      <h3 className="mb-2 flex items-center gap-1.5 text-xs font-semibold text-neutral-600">
        <Paperclip size={14} aria-hidden />
        {attachments.length === 1 ? '1 attachment' : `${attachments.length} attachments`}
      </h3>
      <SourceFileList taskId={taskId} attachments={attachments} />
    </div>
  );
};
