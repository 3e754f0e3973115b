import { saveDownload } from '../assets/saveDownload.ts';
import { formatFileSize } from '../formatters/formatFileSize.ts';
import { useDownloadTaskSourceAttachmentMutation } from '../tasks/tasksApi.ts';
import type { AttachmentItem } from './AttachmentList.tsx';

/** A file that came with a message. */
export type EmailAttachment = { id: string; filename: string; size?: number };

/** They have no address of their own: whoever lists them says how they open. */
export const toAttachmentItems = (attachments: readonly EmailAttachment[]): AttachmentItem[] =>
  attachments.map(({ id, filename, size }) => ({
    id,
    name: filename,
    size: formatFileSize(size) || undefined,
  }));

/** Saves files of the message that a task was made from, for whoever sees the task. */
export const useEmailAttachmentDownload = ({ taskId }: { taskId: string }) => {
  const [download] = useDownloadTaskSourceAttachmentMutation();
  const openAttachment = async ({ id, name }: AttachmentItem) => {
    const answer = download({ taskId, attachmentId: id });
    try {
      saveDownload(await answer.unwrap(), name);
    } finally {
      // The store would keep the client's document in memory.
      answer.reset();
    }
  };
  return { openAttachment };
};
